#include "util/memory.h"

#include <cstdlib>

constexpr std::uint32_t kScratchBytes = 102400;

extern const std::uint32_t gsBuffer = kScratchBytes;
alignas(16) char gTemporaryBuffer[kScratchBytes];
char** const gpBuffer_pChar = reinterpret_cast<char**>(gTemporaryBuffer);
void** const gpBuffer_pVoid = reinterpret_cast<void**>(gTemporaryBuffer);
float* const gpBuffer_float = reinterpret_cast<float*>(gTemporaryBuffer);
long* const gpBuffer_long = reinterpret_cast<long*>(gTemporaryBuffer);
std::uint32_t* const gpBuffer_UINT = reinterpret_cast<std::uint32_t*>(gTemporaryBuffer);
int* const gpBuffer_int = reinterpret_cast<int*>(gTemporaryBuffer);
std::uint16_t* const gpBuffer_WORD = reinterpret_cast<std::uint16_t*>(gTemporaryBuffer);
char* const gpBuffer_CHAR = gTemporaryBuffer;
std::uint8_t* const gpBuffer_BYTE = reinterpret_cast<std::uint8_t*>(gTemporaryBuffer);

void** ALLOCMATRIX(std::int32_t rows, std::int32_t columns)
{
    constexpr std::size_t kElementBytes = 4;
    const std::size_t rowCount = rows > 0 ? rows : 0;
    const std::size_t columnCount = columns > 0 ? columns : 0;
    auto** matrix = static_cast<void**>(std::calloc(rowCount + 1, sizeof(void*)));
    if (!matrix)
        return nullptr;
    for (std::size_t r = 0; r < rowCount; ++r)
    {
        matrix[r] = std::calloc(columnCount + 1, kElementBytes);
        if (!matrix[r])
        {
            FREEMATRIX(matrix, static_cast<std::int32_t>(r));
            return nullptr;
        }
    }
    return matrix;
}

void FREEMATRIX(void** matrix, std::int32_t rows)
{
    if (!matrix)
        return;
    for (std::int32_t r = 0; r < rows; ++r)
        std::free(matrix[r]);
    std::free(matrix);
}

void LinkedList_Initialize(LinkedList* list)
{
    if (list)
        *list = {};
}

std::uint32_t LinkedList_Add(LinkedList* list, void* data, std::uint32_t freeData)
{
    auto* node = list ? static_cast<LinkedListNode*>(std::calloc(1, sizeof(LinkedListNode))) : nullptr;
    if (!node)
        return 0;
    *node = {list->m_last, nullptr, data, freeData};
    (list->m_last ? list->m_last->m_next : list->m_first) = node;
    list->m_last = node;
    ++list->m_count;
    return 1;
}

std::uint32_t LinkedList_Iterator_Initialize(LinkedList* list)
{
    return list && (list->m_cursor = list->m_first);
}

std::uint32_t LinkedList_Iterator_SetNext(LinkedList* list)
{
    if (!list || !list->m_cursor || !list->m_cursor->m_next)
        return 0;
    list->m_cursor = list->m_cursor->m_next;
    return 1;
}

void* LinkedList_Iterator_GetData(const LinkedList* list)
{
    return list && list->m_cursor ? list->m_cursor->m_data : nullptr;
}

void LinkedList_RemoveAll(LinkedList* list)
{
    LinkedList_Finalize(list);
    LinkedList_Initialize(list);
}

void LinkedList_Finalize(LinkedList* list)
{
    if (!list)
        return;
    for (LinkedListNode* node = list->m_first; node;)
    {
        LinkedListNode* const next = node->m_next;
        if (node->m_free_data)
            std::free(node->m_data);
        std::free(node);
        node = next;
    }
    list->m_first = nullptr;
}
