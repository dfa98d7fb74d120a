// The door for Java: the natives of com.kelvora.QLV.engine.QlvTTS over the C
// interface. They answer its codes unchanged. One lock keeps the calls that choose a
// voice, take a text and hand out speech apart, since the engine turns a second call away.
#include "api/java_text.h"
#include "supervisor/text_supervisor.h"

#include <qlv/qlv.h>

#include <jni.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <limits>
#include <memory>
#include <mutex>
#include <new>
#include <string>
#include <vector>

using qlv::api::CJavaText;
using qlv::api::NewJavaString;

namespace {

constexpr jint kJniVersion = JNI_VERSION_1_6;
constexpr const char* kClass = "com/kelvora/QLV/engine/QlvTTS";

std::mutex gMutex;

// A phone out of memory must get an answer: no exception may reach the VM.
template <typename Call>
jint Answer(Call call)
{
    try
    {
        return static_cast<jint>(call());
    }
    catch (const std::bad_alloc&)
    {
        return QLV_NO_MEMORY;
    }
}

template <typename Call>
jint AnswerLocked(Call call)
{
    const std::lock_guard lock(gMutex);
    return Answer(call);
}

bool HasRoom(JNIEnv* env, jarray array, jsize count)
{
    return array && env->GetArrayLength(array) >= count;
}

jint initialize(JNIEnv*, jobject)
{
    return 0;
}

jint terminate(JNIEnv*, jobject)
{
    AnswerLocked(QLVFinalize);
    return 0;
}

jint setLanguage(JNIEnv* env, jobject, jstring directory, jstring language, jstring country, jstring voice, jint number,
                 jint mode)
{
    return AnswerLocked([&] {
        const std::uint32_t result =
            QLVSetVoice(static_cast<std::uint32_t>(mode), CJavaText(env, directory), '/', CJavaText(env, language),
                        CJavaText(env, country), CJavaText(env, voice), static_cast<std::uint32_t>(number));
        return result == QLV_OK ? QLVInitialize() : result;
    });
}

jint getIsLanguageAvailable(JNIEnv* env, jobject, jstring directory, jstring language, jstring country, jstring voice,
                            jint number, jint mode)
{
    return AnswerLocked([&] {
        return QLVCheckVoiceAvailable(static_cast<std::uint32_t>(mode), CJavaText(env, directory), '/',
                                      CJavaText(env, language), CJavaText(env, country), CJavaText(env, voice),
                                      static_cast<std::uint32_t>(number));
    });
}

// As Java's own cast does it.
std::int32_t ToInteger(float value)
{
    constexpr double kLeast = std::numeric_limits<std::int32_t>::min(), kMost = std::numeric_limits<std::int32_t>::max();
    return std::isnan(value) ? 0 : static_cast<std::int32_t>(std::clamp<double>(value, kLeast, kMost));
}

// Presets 1 to 6 are characters with a voice of their own; any other number takes
// pitch and spectrum as they are wished.
jint setParameters(JNIEnv*, jobject, jint speed, jint pitch, jfloat spectrum, jint preset)
{
    struct Preset
    {
        std::uint32_t type;
        std::int32_t pitch, spectrum;
    };
    constexpr auto kPresets = std::to_array<Preset>(
        {{0, 50, 100}, {0, 150, 100}, {0, 100, 150}, {0, 100, 50}, {200, 100, 100}, {100, 100, 100}});
    const bool known = preset >= 1 && preset <= static_cast<jint>(kPresets.size());
    const Preset wish = known ? kPresets[static_cast<std::size_t>(preset - 1)]
                              : Preset{0, pitch, ToInteger(spectrum)};
    QLVVoiceSelect(wish.type);
    QLVVoiceControl(wish.pitch, wish.spectrum, speed);
    return 0;
}

jint speak(JNIEnv* env, jobject, jstring text)
{
    return AnswerLocked([&] { return QLVInputText(CJavaText(env, text)); });
}

jint getSynthesizedData(JNIEnv* env, jobject, jbyteArray buffer)
{
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    constexpr jsize kBytes = sizeof block;
    if (!HasRoom(env, buffer, kBytes))
        return QLV_BAD_ARGUMENT;
    const jint result = AnswerLocked([&] { return QLVSynthesize(block.data()); });
    if (result == QLV_OK || result == QLV_CHUNK_END)
        env->SetByteArrayRegion(buffer, 0, kBytes, reinterpret_cast<const jbyte*>(block.data()));
    return result;
}

void supervisor_InputText(JNIEnv* env, jobject, jstring text, jstring language, jstring country)
{
    Answer([&] {
        SUPERVISER_InputText(CJavaText(env, text), CJavaText(env, language), CJavaText(env, country));
        return 0;
    });
}

// `result` takes the text, its language and its country.
jboolean supervisor_GetUtterance(JNIEnv* env, jobject, jobjectArray result, jboolean)
{
    if (!HasRoom(env, result, 3))
        return JNI_FALSE;
    char* text = nullptr;
    std::uint32_t length = 0;
    const char *language = nullptr, *country = nullptr;
    if (!SUPERVISER_GetUtterance(&text, &length, &language, &country))
        return JNI_FALSE;
    jsize slot = 0;
    for (const char* part : {static_cast<const char*>(text), language, country})
        env->SetObjectArrayElement(result, slot++, NewJavaString(env, part));
    SUPERVISER_ReleaseUtterance(text);
    return JNI_TRUE;
}

jint getSamplingRate(JNIEnv*, jobject)
{
    return QLVGetSamplingRate();
}

jint getVersion(JNIEnv*, jobject)
{
    return static_cast<jint>(QLVGetVersion());
}

bool RegisterNatives(JNIEnv* env, jclass owner)
{
    const auto native = [](const char* name, const char* signature, auto* function) {
        return JNINativeMethod{const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function)};
    };
    constexpr const char* kVoiceSignature =
        "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;II)I";
    const JNINativeMethod natives[] = {
        native("initialize", "()I", initialize),
        native("terminate", "()I", terminate),
        native("setLanguage", kVoiceSignature, setLanguage),
        native("setParameters", "(IIFI)I", setParameters),
        native("speak", "(Ljava/lang/String;)I", speak),
        native("getSynthesizedData", "([B)I", getSynthesizedData),
        native("getIsLanguageAvailable", kVoiceSignature, getIsLanguageAvailable),
        native("supervisor_InputText", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V", supervisor_InputText),
        native("supervisor_GetUtterance", "([Ljava/lang/String;Z)Z", supervisor_GetUtterance),
        native("getSamplingRate", "()I", getSamplingRate),
        native("getVersion", "()I", getVersion),
    };
    return env->RegisterNatives(owner, natives, std::size(natives)) == JNI_OK;
}

// The Java records that describe the files of a voice, as the engine reads them.
class CVoiceFiles
{
public:
    // False when a record is null or lacks a field.
    bool Read(JNIEnv* env, jobjectArray files)
    {
        const jsize count = files ? env->GetArrayLength(files) : 0;
        m_names.reserve(static_cast<std::size_t>(count));  // the records point into it
        for (jsize i = 0; i < count; ++i)
        {
            if (env->PushLocalFrame(4) != JNI_OK)
                return false;
            const bool read = ReadOne(env, env->GetObjectArrayElement(files, i));
            env->PopLocalFrame(nullptr);
            if (!read)
                return false;
        }
        return true;
    }

    const _VoiceDataFdInfo* Records() const { return m_records.data(); }
    std::int32_t Count() const { return static_cast<std::int32_t>(m_records.size()); }

private:
    bool ReadOne(JNIEnv* env, jobject file)
    {
        if (!file)
            return false;
        const jclass type = env->GetObjectClass(file);
        const auto field = [&](const char* name, const char* signature) {
            return env->ExceptionCheck() ? nullptr : env->GetFieldID(type, name, signature);
        };
        const jfieldID name = field("filename", "Ljava/lang/String;");
        const jfieldID fd = field("fd", "I"), kind = field("type", "I");
        const jfieldID offset = field("offset", "J"), length = field("length", "J");
        if (env->ExceptionCheck())
            return false;
        m_names.emplace_back(env, static_cast<jstring>(env->GetObjectField(file, name)));
        m_records.push_back({.filename = m_names.back(),
                             .type = static_cast<std::uint32_t>(env->GetIntField(file, kind)),
                             .fd = env->GetIntField(file, fd),
                             .offset = static_cast<std::uint64_t>(env->GetLongField(file, offset)),
                             .length = static_cast<std::uint64_t>(env->GetLongField(file, length))});
        return true;
    }

    std::vector<CJavaText> m_names;
    std::vector<_VoiceDataFdInfo> m_records;
};

}

QLV_C_BEGIN

// A class that is missing or lacks a native fails here, with the VM's own message,
// rather than at some later call.
JNIEXPORT jint JNI_OnLoad(JavaVM* vm, void*)
{
    void* found = nullptr;
    if (vm->GetEnv(&found, kJniVersion) != JNI_OK)
        return JNI_ERR;
    auto* env = static_cast<JNIEnv*>(found);
    const jclass owner = env->FindClass(kClass);
    return owner && RegisterNatives(env, owner) ? kJniVersion : JNI_ERR;
}

JNIEXPORT jstring Java_com_kelvora_QLV_engine_QlvTTS_getDefaultVoice(JNIEnv* env, jobject, jstring language,
                                                                     jstring country)
{
    const char* voice = nullptr;
    Answer([&] {
        voice = QLVGetDefaultVoice(0, CJavaText(env, language), CJavaText(env, country));
        return 0;
    });
    return NewJavaString(env, voice);
}

// Locked, since another voice takes the properties of this one away.
JNIEXPORT jstring Java_com_kelvora_QLV_engine_QlvTTS_getProperty(JNIEnv* env, jobject, jstring key)
{
    jstring value = nullptr;
    AnswerLocked([&] {
        value = NewJavaString(env, QLVGetProperty(CJavaText(env, key)));
        return 0;
    });
    return value;
}

// `result` takes the value.
JNIEXPORT jint Java_com_kelvora_QLV_engine_QlvTTS_loadProperty(JNIEnv* env, jobject, jobjectArray result, jstring key,
                                                               jstring directory, jstring language, jstring country,
                                                               jstring voice, jint number)
{
    if (!HasRoom(env, result, 1))
        return QLV_BAD_ARGUMENT;
    return Answer([&] {
        char* value = nullptr;
        const std::uint32_t status = QLVLoadProperty(
            &value, CJavaText(env, key), CJavaText(env, directory), '/', CJavaText(env, language),
            CJavaText(env, country), CJavaText(env, voice), static_cast<std::uint32_t>(number));
        const std::unique_ptr<char, decltype(&std::free)> owner(value, &std::free);
        if (value)
            env->SetObjectArrayElement(result, 0, NewJavaString(env, value));
        return status;
    });
}

JNIEXPORT jstring Java_com_kelvora_QLV_engine_QlvTTS_getSupportedLocales(JNIEnv* env, jobject)
{
    return NewJavaString(env, QLVGetSupportedLocales());
}

JNIEXPORT jint Java_com_kelvora_QLV_engine_QlvTTS_setLanguageWithFD(JNIEnv* env, jobject, jobjectArray files,
                                                                    jstring language, jstring country, jstring voice,
                                                                    jint number, jint mode)
{
    return AnswerLocked([&]() -> std::uint32_t {
        CVoiceFiles voiceFiles;
        if (!voiceFiles.Read(env, files))
            return QLV_BAD_ARGUMENT;
        const std::uint32_t result = QLVSetVoiceWithFD(
            static_cast<std::uint32_t>(mode), voiceFiles.Records(), voiceFiles.Count(), CJavaText(env, language),
            CJavaText(env, country), CJavaText(env, voice), static_cast<std::uint32_t>(number));
        return result == QLV_OK ? QLVInitialize() : result;
    });
}

QLV_C_END
