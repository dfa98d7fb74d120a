// Reads an HMM voice in the one-file format of HTS 2.3: a text header, binary
// pdfs, and decision trees as text.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace qlv::voicebuild {

struct Question
{
    std::string name;
    std::vector<std::string> patterns;
};

// A child is a leaf (pdf number from 1) or, at 0 and below, a node's id.
struct TreeNode
{
    int id = 0;
    std::size_t question = 0;  // index into HtsStream::questions
    int no = 0;
    int yes = 0;
};

struct Tree
{
    int state = 0;
    std::vector<TreeNode> nodes;  // a parent before its children; empty for a tree of one leaf
    std::vector<std::vector<float>> pdfs;  // record k belongs to leaf k + 1
};

struct HtsStream
{
    std::vector<Question> questions;
    std::vector<Tree> trees;
};

struct HtsVoice
{
    HtsStream durations;  // 5 means, 5 variances
    HtsStream spectrum;   // 3 windows of means, 3 windows of variances
    HtsStream logF0;      // 3 means, 3 variances, weight of the voiced space
};

// Throws std::runtime_error with a reason for a file that it can't read.
HtsVoice ReadHtsVoice(const std::filesystem::path& file);

}
