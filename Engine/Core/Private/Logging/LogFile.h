#pragma once

class FString;

/**
 * Opens a new log file for this run of the program. Returns -1 on failure.
 *
 * The logs of earlier runs are kept beside it. Name.1.log is the newest of them. If another program is writing the file, this
 * function uses the next name, Name_2.log.
 *
 * @param name   name of the file in the project's log folder, without extension. With a slash in it, the path of the file.
 */
int OpenLogFile(const FString& name, FString& outPath);
