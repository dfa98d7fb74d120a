// Texts on their way between Java, which writes UTF-16, and the engine, which reads
// UTF-8. The VM's own conversions write characters beyond U+FFFF in a form of their
// own, which the engine can't read, and stumble over those that the engine writes.
#pragma once

#include <jni.h>

#include <string>

namespace qlv::api {

// A Java text as UTF-8; null stays null. May throw std::bad_alloc.
class CJavaText
{
public:
    CJavaText(JNIEnv* env, jstring text);
    operator const char*() const { return m_null ? nullptr : m_text.c_str(); }

private:
    bool m_null;
    std::string m_text;
};

// Null for null, and without memory.
jstring NewJavaString(JNIEnv* env, const char* text);

}
