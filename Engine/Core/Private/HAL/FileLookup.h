#pragma once

#include "CoreTypes.h"

#include <string>

/**
 * Returns the path in the spelling of the file system. Existing files and folders are found whatever the letter case of `path` is. A path
 * that does not exist keeps its spelling. All file access of the engine uses this function.
 */
std::string FindFile(const TCHAR* path);
