#include "unitsel/service/workers.h"

#include "analyzer/language.h"
#include "config/config.h"
#include "config/switches.h"
#include "inventory/inventory.h"
#include "unitsel/service/audio/opus_stream.h"
#include "unitsel/service/bridge.h"
#include "unitsel/service/task.h"

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <new>

using namespace qlv::unitsel;

std::int32_t g_thread_num = 0;
std::int32_t g_exit_sig = 0;
std::vector<std::thread> g_arrSynThread;
std::vector<std::thread> g_arrTranThread;
std::vector<Scratch> g_arrBeStackForThread;
TTSTask* g_arrSynTask[kRingSlots] = {};
TTSTask* g_arrTranTask[kRingSlots] = {};
std::int32_t g_syn_task_vec_front = 0;
std::int32_t g_syn_task_vec_end = 0;
std::int32_t g_tran_task_vec_front = 0;
std::int32_t g_tran_task_vec_end = 0;
std::int32_t g_exit_syn_thread_num = 0;
std::int32_t g_exit_tran_thread_num = 0;
std::uint32_t g_nTaskID = 0;
std::mutex mutexSynTaskQueue;
std::mutex mutexTranTaskQueue;
std::condition_variable mutexSynQueueNotEmpy;
std::condition_variable mutexSynQueueNotFull;
std::condition_variable mutexTranQueueNotEmpy;
std::condition_variable mutexTranQueueNotFull;

namespace {

// One ring with its workers. Its mutex must be held, except where a method takes it.
struct Ring
{
    TTSTask** tasks;
    std::int32_t& front;
    std::int32_t& end;
    std::mutex& mutex;
    std::condition_variable& notEmpty;
    std::condition_variable& notFull;
    std::int32_t& exited;
    Stage TTSTask::* stage;
    std::vector<TTSTask*> atWork = {};

    static std::int32_t After(std::int32_t slot) { return (slot + 1) % kRingSlots; }
    bool IsFull() const { return After(end) == front; }

    void Put(TTSTask& task)
    {
        task.*stage = Stage::Waits;
        tasks[end] = &task;
        end = After(end);
        notEmpty.notify_one();
    }

    // Takes out a task that waits; the ones behind it move up.
    void Withdraw(TTSTask& task)
    {
        if (task.*stage != Stage::Waits)
            return;
        std::int32_t to = front;
        for (std::int32_t from = front; from != end; from = After(from))
            if (tasks[from] != &task)
            {
                tasks[to] = tasks[from];
                to = After(to);
            }
        end = to;
        task.*stage = Stage::Away;
        notFull.notify_all();
    }

    // For a worker: waits for the next task. Null once the service ends.
    TTSTask* Take(std::int32_t worker)
    {
        std::unique_lock lock(mutex);
        notEmpty.wait(lock, [this] { return g_exit_sig || front != end; });
        if (g_exit_sig)
        {
            ++exited;
            return nullptr;
        }
        TTSTask* const task = tasks[front];
        front = After(front);
        task->*stage = Stage::AtWork;
        task->worker = worker;
        atWork.push_back(task);
        return task;
    }

    // For a worker, which must not touch the task afterwards: it may be deleted.
    void Leave(TTSTask& task)
    {
        const std::lock_guard lock(mutex);
        std::erase(atWork, &task);
        task.*stage = Stage::Away;
        notFull.notify_all();
    }

    void WaitUntilAway(const TTSTask& task)
    {
        std::unique_lock lock(mutex);
        notFull.wait(lock, [&] { return task.*stage == Stage::Away; });
    }
};

Ring g_synthesis = {g_arrSynTask,         g_syn_task_vec_front, g_syn_task_vec_end,    mutexSynTaskQueue,
                    mutexSynQueueNotEmpy, mutexSynQueueNotFull, g_exit_syn_thread_num, &TTSTask::synthesis};
Ring g_transcoding = {g_arrTranTask,         g_tran_task_vec_front, g_tran_task_vec_end,    mutexTranTaskQueue,
                      mutexTranQueueNotEmpy, mutexTranQueueNotFull, g_exit_tran_thread_num, &TTSTask::transcoding};

// No worker waits any more for somebody to fetch.
void AbandonChannels(TTSTask& task)
{
    Abandon(task.pcm);
    Abandon(task.encoded);
}

// Brings the worker that speaks the task to an end. The synthesis ring must be locked.
void Cancel(TTSTask& task)
{
    task.cancelled = true;
    AbandonChannels(task);
    const std::lock_guard lock(task.portMutex);
    StopDiphoneTTS(task.port);
}

std::int32_t ChannelSize(float speedRate)
{
    constexpr float kBytes = 8'192'000, kSlowest = 0.1f, kFastest = 10;
    return static_cast<std::int32_t>(std::clamp(speedRate, kSlowest, kFastest) * kBytes);
}

// Few hosts ask for a coding, and each thread delays the first speech. False without a thread. Both rings must be locked.
bool HasTranscodingWorkers()
try
{
    while (std::ssize(g_arrTranThread) < g_thread_num)
        g_arrTranThread.emplace_back(pTranThreadFun, static_cast<std::int32_t>(g_arrTranThread.size()));
    return true;
}
catch (const std::exception&)
{
    return !g_arrTranThread.empty();
}

// With both rings locked.
std::int32_t Enqueue(TTSTask& task)
{
    const bool isCoded = task.coding != CODING_pcm;
    if (g_thread_num == 0 || g_exit_sig || (isCoded && !HasTranscodingWorkers()))
        return kServiceNotStarted;
    if (PrepareAudioTunnel(&task.pcm, ChannelSize(task.speedRate)) != 0 ||
        (isCoded && PrepareAudioTunnel(&task.encoded, ChannelSize(task.speedRate)) != 0))
        return kTaskNoMemory;
    task.pcm.taskNumber = task.encoded.taskNumber = g_nTaskID++;
    if (g_synthesis.IsFull() || (isCoded && g_transcoding.IsFull()))
        return kTaskQueueFull;
    task.cancelled = false;
    if (isCoded)
        g_transcoding.Put(task);
    g_synthesis.Put(task);
    return 0;
}

void Speak(TTSTask& task, std::byte* scratch)
{
    // Emoji are spelled out first; the front end can't read them.
    const std::unique_ptr<char, decltype(&std::free)> expanded(
        SUPERVISER_GetText(task.text.data(), g_TTS_Inventory.language, g_TTS_Inventory.country), &std::free);
    const char* const text = expanded ? expanded.get() : task.text.c_str();
    task.lacksMemory = SynthesizeDiphoneTTS(&g_TTS_Inventory, &task, text, scratch, kScratchBytes, &task.pcm) == QLV_NO_MEMORY;
}

}

void pSynThreadFun(std::int32_t worker)
{
    while (TTSTask* const task = g_synthesis.Take(worker))
    {
        Speak(*task, g_arrBeStackForThread[static_cast<std::size_t>(worker)].get());
        SetTaskFinished(&task->pcm);
        g_synthesis.Leave(*task);
    }
}

void pTranThreadFun(std::int32_t worker)
{
    while (TTSTask* const task = g_transcoding.Take(worker))
    {
        WQLD_Opus_Encode_Packet_API_THREAD(&task->pcm, &task->encoded, task->OutputRate(), task->bitrate);
        SetTaskFinished(&task->encoded);
        g_transcoding.Leave(*task);
    }
}

std::int32_t InitializeCommonEngine(std::int32_t workers)
try
{
    ReleaseCommonEngine();
    if (workers < 1)
        return kServiceNotStarted;
    {
        const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
        g_exit_sig = 0;
        g_thread_num = workers;
        for (Ring* const ring : {&g_synthesis, &g_transcoding})
            ring->atWork.reserve(static_cast<std::size_t>(workers));  // a worker that lacks memory for it would end the process
    }
    for (std::int32_t i = 0; i < workers; ++i)
        g_arrBeStackForThread.push_back(std::make_unique_for_overwrite<std::byte[]>(kScratchBytes));
    for (std::int32_t i = 0; i < workers; ++i)
        g_arrSynThread.emplace_back(pSynThreadFun, i);
    return 0;
}
catch (const std::bad_alloc&)
{
    ReleaseCommonEngine();
    return kTaskNoMemory;
}
catch (const std::exception&)  // no thread
{
    ReleaseCommonEngine();
    return kServiceNotStarted;
}

std::int32_t ReleaseCommonEngine()
{
    {
        const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
        g_exit_sig = 1;
        while (g_syn_task_vec_front != g_syn_task_vec_end)
        {
            TTSTask& task = *g_arrSynTask[g_syn_task_vec_front];
            g_synthesis.Withdraw(task);
            SetTaskFinished(&task.pcm);
        }
        while (g_tran_task_vec_front != g_tran_task_vec_end)
        {
            TTSTask& task = *g_arrTranTask[g_tran_task_vec_front];
            g_transcoding.Withdraw(task);
            SetTaskFinished(&task.encoded);
        }
        for (TTSTask* const task : g_synthesis.atWork)
            Cancel(*task);
        for (TTSTask* const task : g_transcoding.atWork)
        {
            Discard(task->pcm);
            Abandon(task->encoded);
        }
        mutexSynQueueNotEmpy.notify_all();
        mutexTranQueueNotEmpy.notify_all();
    }
    for (std::vector<std::thread>* const threads : {&g_arrSynThread, &g_arrTranThread})
    {
        for (std::thread& thread : *threads)
            thread.join();
        threads->clear();
    }
    g_arrBeStackForThread.clear();
    const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
    g_thread_num = 0;
    return 0;
}

std::int32_t CreateEngine(const char*, const char* directory, const char*, std::int32_t workers)
try
{
    if (g_thread_num > 0)
        ReleaseEngine();
    g_TTS_Inventory = {};
    if (const std::uint32_t result = qlv::inventory::LoadInventory(&g_TTS_Inventory, directory))
        return static_cast<std::int32_t>(result);
    if (g_TTS_Inventory.engine != ENGINE_unit_selection)
        return 0;
    // Before the workers: hosts may have tasks for them at once.
    const std::int32_t units = gCtrl_bDoNotLoadUnitDB ? 0 : InitializeDiphoneTTS(&g_TTS_Inventory, directory, nullptr);
    if (units == QLV_NO_MEMORY)
        return kTaskNoMemory;
    const std::int32_t result = InitializeCommonEngine(workers);
    if (result != 0)
        ReleaseDiphoneTTS(&g_TTS_Inventory);
    return result != 0 ? result : units == 0 ? 0 : kServiceNoUnits;
}
catch (const std::bad_alloc&)
{
    return kTaskNoMemory;
}

std::int32_t ReleaseEngine()
{
    ReleaseCommonEngine();
    LinguisticAnalysis_FinalizeExplicitly();
    if (g_TTS_Inventory.engine == ENGINE_unit_selection)
        ReleaseDiphoneTTS(&g_TTS_Inventory);
    return 0;
}

std::int32_t StartTask(TTSTask* task)
{
    const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
    if (task->synthesis != Stage::Away || task->transcoding != Stage::Away)
        return kTaskInUse;
    const std::int32_t result = Enqueue(*task);
    if (result != 0)
        SetTaskFinished(&task->Output());  // or whoever fetches would wait for ever
    return result;
}

void StopTask(TTSTask* task)
{
    {
        const std::lock_guard lock(mutexSynTaskQueue);
        if (task->synthesis == Stage::AtWork)
            Cancel(*task);
        else
            AbandonChannels(*task);
    }
    g_synthesis.WaitUntilAway(*task);
}

void DeleteTask(TTSTask* task)
{
    if (!task)
        return;
    {
        const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
        g_transcoding.Withdraw(*task);
        if (task->synthesis == Stage::Waits)
        {
            g_synthesis.Withdraw(*task);
            SetTaskFinished(&task->pcm);  // which a transcoding worker may read
        }
    }
    StopTask(task);
    Discard(task->pcm);
    g_transcoding.WaitUntilAway(*task);
    delete task;
}
