// A shared scratch block, matrices of 4-byte elements, and a linked list: for hosts, the engine
// itself needs none of them.
#pragma once

#include <qlv/export.h>

#include <cstdint>

QLV_C_BEGIN

// Scratch for one call of one function at a time: copy out what must last, and
// call nobody else who may use it. Prefer a local buffer.
extern const std::uint32_t gsBuffer;
extern char gTemporaryBuffer[];
extern char** const gpBuffer_pChar;
extern void** const gpBuffer_pVoid;
extern float* const gpBuffer_float;
extern long* const gpBuffer_long;
extern std::uint32_t* const gpBuffer_UINT;
extern int* const gpBuffer_int;
extern std::uint16_t* const gpBuffer_WORD;
extern char* const gpBuffer_CHAR;
extern std::uint8_t* const gpBuffer_BYTE;

// A zeroed matrix, or null. Release it with FREEMATRIX and the same row count.
void** ALLOCMATRIX(std::int32_t rows, std::int32_t columns);
void FREEMATRIX(void** matrix, std::int32_t rows);

typedef struct LinkedListNode
{
    struct LinkedListNode* m_prev;
    struct LinkedListNode* m_next;
    void* m_data;
    std::uint32_t m_free_data;  // not 0: the list frees the data with the node
} LinkedListNode;

typedef struct LinkedList
{
    std::uint32_t m_count;
    LinkedListNode* m_first;
    LinkedListNode* m_last;
    LinkedListNode* m_cursor;
} LinkedList;

void LinkedList_Initialize(LinkedList* list);
std::uint32_t LinkedList_Add(LinkedList* list, void* data, std::uint32_t freeData);
std::uint32_t LinkedList_Iterator_Initialize(LinkedList* list);  // 0 for an empty list
std::uint32_t LinkedList_Iterator_SetNext(LinkedList* list);     // 0 at the last node
void* LinkedList_Iterator_GetData(const LinkedList* list);
void LinkedList_RemoveAll(LinkedList* list);
void LinkedList_Finalize(LinkedList* list);  // the list needs LinkedList_Initialize afterwards

QLV_C_END
