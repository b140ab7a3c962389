#pragma once

class FString;

/**
 * Opens a file of its own for this run of the program, or answers -1.
 *
 * What stands there from the last runs is kept beside it: Name.1.log is the newest. While another program writes a file, this one takes
 * the next name, Name_2.log.
 *
 * @param name   of a file in the project's log folder, without its extension; with a slash in it, the path of the file
 */
int OpenLogFile(const FString& name, FString& outPath);
