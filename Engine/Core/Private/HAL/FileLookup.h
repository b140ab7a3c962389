#pragma once

#include "CoreTypes.h"

#include <string>

/**
 * Returns the path as it is spelled in the file system: existing files and folders are found in any letter case. A path that
 * does not exist keeps its spelling. All file access of the engine goes through this function.
 */
std::string FindFile(const TCHAR* path);
