/* Declarations between QLV_C_BEGIN and QLV_C_END have C linkage and can be seen
 * outside the library once src/exports.map names them. */
#ifndef QLV_EXPORT_H
#define QLV_EXPORT_H

#ifdef __cplusplus
#define QLV_C_BEGIN extern "C" { _Pragma("GCC visibility push(default)")
#define QLV_C_END _Pragma("GCC visibility pop") }
#else
#define QLV_C_BEGIN _Pragma("GCC visibility push(default)")
#define QLV_C_END _Pragma("GCC visibility pop")
#endif

#endif
