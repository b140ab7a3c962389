#pragma once

class FString;

/**
 * Opens a new log file for this run of the program. Returns its file descriptor, or -1 on failure.
 *
 * The logs of earlier runs are kept in the same folder. Name.1.log is the newest of them. If another program is currently writing to
 * Name.log, this function uses the next free name, such as Name_2.log.
 *
 * `name` is the name of the file in the project's log folder, without extension. If it contains a slash, it is the path of the file.
 */
int OpenLogFile(const FString& name, FString& outPath);
