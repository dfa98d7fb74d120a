// The threads of the task service. Tasks wait in two rings, one for each kind of worker:
// synthesis workers speak them, transcoding workers pack the speech of those that ask for a
// coding. Both work on such a task at the same time.
#pragma once

#include "unitsel/service.h"

#include <qlv/export.h>

#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace qlv::unitsel {

constexpr std::int32_t kRingSlots = 4000;  // one stays free
constexpr std::int32_t kScratchBytes = 4 * 1024 * 1024;
using Scratch = std::unique_ptr<std::byte[]>;

}

QLV_C_BEGIN

std::int32_t InitializeCommonEngine(std::int32_t workers);  // 0, qlv::unitsel::kServiceNotStarted or kTaskNoMemory
std::int32_t ReleaseCommonEngine(void);

// What a worker does until the service ends.
void pSynThreadFun(std::int32_t worker);
void pTranThreadFun(std::int32_t worker);

extern std::int32_t g_thread_num;  // of each kind; 0 while the service doesn't run
extern std::int32_t g_exit_sig;    // 1 from the release on until the next start
extern std::vector<std::thread> g_arrSynThread;
extern std::vector<std::thread> g_arrTranThread;  // from the first task on that asks for a coding
extern std::vector<qlv::unitsel::Scratch> g_arrBeStackForThread;  // a block for each worker

// The rings. A task is taken at `front` and put at `end`.
extern TTSTask* g_arrSynTask[qlv::unitsel::kRingSlots];
extern TTSTask* g_arrTranTask[qlv::unitsel::kRingSlots];
extern std::int32_t g_syn_task_vec_front;
extern std::int32_t g_syn_task_vec_end;
extern std::int32_t g_tran_task_vec_front;
extern std::int32_t g_tran_task_vec_end;
extern std::int32_t g_exit_syn_thread_num;  // workers that ended, ever
extern std::int32_t g_exit_tran_thread_num;
extern std::uint32_t g_nTaskID;  // of the next task

// Each guards its ring and all tasks' stage in it. Whoever needs both takes the first one
// first; the mutex of a channel comes after them.
extern std::mutex mutexSynTaskQueue;
extern std::mutex mutexTranTaskQueue;
extern std::condition_variable mutexSynQueueNotEmpy;   // a task came, or the service ends
extern std::condition_variable mutexSynQueueNotFull;   // a worker is done with a task
extern std::condition_variable mutexTranQueueNotEmpy;
extern std::condition_variable mutexTranQueueNotFull;

QLV_C_END
