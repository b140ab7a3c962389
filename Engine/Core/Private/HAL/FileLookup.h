#pragma once

#include "CoreTypes.h"

#include <string>

/**
 * The path of a file as the file system has it: an existing file or folder is found whatever the letter case of the path.
 * What does not exist keeps its spelling. Everything in the engine that opens, changes or asks about a file comes through here.
 */
std::string FindFile(const TCHAR* path);
