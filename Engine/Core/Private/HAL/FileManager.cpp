#include "HAL/FileManager.h"

#include "Containers/StringConv.h"
#include "HAL/FileArchives.h"
#include "HAL/FileLookup.h"
#include "Logging/LogMacros.h"
#include "Misc/Char.h"
#include "Misc/Paths.h"
#include "Templates/Atomic.h"

#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <memory>
#include <stdio.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
	bool GetStatus(const std::string& path, struct stat& out)
	{
		return stat(path.c_str(), &out) == 0;
	}

	bool IsLink(const std::string& path)
	{
		// With a slash at the end, lstat would follow the link.
		struct stat status;
		return lstat(path.substr(0, path.find_last_not_of('/') + 1).c_str(), &status) == 0 && S_ISLNK(status.st_mode);
	}

	/** Returns true if the file cannot be written. Also checks the file mode, because access() always succeeds for root. */
	bool IsReadOnlyFile(const std::string& path, const struct stat& status)
	{
		return !(status.st_mode & S_IWUSR) || access(path.c_str(), W_OK) != 0;
	}

	std::string GetFolder(const std::string& path)
	{
		const size_t slash = path.rfind('/');
		return slash == std::string::npos ? "" : path.substr(0, slash + 1);
	}

	/** Creates a folder and its missing parent folders. */
	bool MakeFolders(const std::string& folder)
	{
		struct stat status;
		if (folder.empty() || GetStatus(folder, status))
		{
			return folder.empty() || S_ISDIR(status.st_mode);
		}
		const size_t end = folder.find_last_not_of('/');
		const std::string above = GetFolder(folder.substr(0, end + 1));
		return MakeFolders(above) && (mkdir(folder.c_str(), 0777) == 0 || errno == EEXIST);
	}

	void LogFailure(const TCHAR* action, const std::string& path)
	{
		UE_LOG(LogSerialization, Warning, TEXT("Cannot %s %S: %S"), action, path.c_str(), strerror(errno));
	}

	/** Creates a temporary file in the folder of `path`. */
	int OpenTemporaryFile(const std::string& path, mode_t mode, std::string& outPath)
	{
		static TAtomic<uint32> counter = 0;
		int file;
		do
		{
			outPath = GetFolder(path) + "." + std::to_string(getpid()) + "-" + std::to_string(counter++) + ".tmp";
			file = open(outPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
		} while (file < 0 && errno == EEXIST);
		return file;
	}

	bool FitsName(const TCHAR* text, const TCHAR* name)
	{
		if (*name == TEXT('*'))
		{
			return FitsName(text, name + 1) || (*text && FitsName(text + 1, name));
		}
		const bool isSame = *name == TEXT('?') ? *text != 0 : FChar::ToLower(*text) == FChar::ToLower(*name);
		return isSame && (!*text || FitsName(text + 1, name + 1));
	}

	FDateTime ToDateTime(const timespec& time)
	{
		return FDateTime::FromUnixTimestamp(time.tv_sec) + FTimespan(time.tv_nsec / 100);
	}
}

IFileManager& IFileManager::Get()
{
	static IFileManager manager;
	return manager;
}

FArchive* IFileManager::CreateFileReader(const TCHAR* path)
{
	const std::string found = FindFile(path);
	struct stat status;
	// Without O_NONBLOCK, the program would wait forever at a named pipe in a downloaded folder.
	const int nonBlocking = GetStatus(found, status) && !S_ISREG(status.st_mode) ? O_NONBLOCK : 0;
	const int file = open(found.c_str(), O_RDONLY | O_CLOEXEC | nonBlocking);
	if (file < 0 || fstat(file, &status) != 0 || S_ISDIR(status.st_mode))
	{
		if (file >= 0)
		{
			close(file);
		}
		else if (errno != ENOENT)
		{
			LogFailure(TEXT("read"), found);
		}
		return nullptr;
	}
	return new FFileReader(file, status.st_size, found);
}

FArchive* IFileManager::CreateFileWriter(const TCHAR* path, uint32 writeFlags)
{
	const std::string found = FindFile(path);
	struct stat status = {};
	const bool exists = GetStatus(found, status);
	if (exists && !(writeFlags & FILEWRITE_EvenIfReadOnly) && IsReadOnlyFile(found, status))
	{
		errno = EACCES;
		LogFailure(TEXT("write"), found);
		return nullptr;
	}
	MakeFolders(GetFolder(found));

	const mode_t mode = writeFlags & FILEWRITE_OwnerOnly ? 0600 : 0666;
	// Writes directly to devices, and through the system's links to open files, such as /dev/stdout. Otherwise, they would be replaced by a
	// regular file. All other named pipes and links to files are replaced, because a downloaded folder of saves can contain links to any
	// file or disk of the user.
	const bool isOfSystem = found.starts_with("/dev/") || found.starts_with("/proc/");
	const bool isLinkOrPipe = (IsLink(found) && !S_ISDIR(status.st_mode)) || S_ISFIFO(status.st_mode);
	const bool isDevice = isLinkOrPipe ? isOfSystem : exists && !S_ISREG(status.st_mode);
	const bool inPlace = (writeFlags & (FILEWRITE_Append | FILEWRITE_AllowRead)) || isDevice;
	std::string temporaryPath;
	int file;
	if (inPlace)
	{
		const int truncate = writeFlags & FILEWRITE_Append ? 0 : O_TRUNC;
		file = open(found.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | truncate, mode);
	}
	else
	{
		file = OpenTemporaryFile(found, mode, temporaryPath);
		if (file >= 0 && exists && !(writeFlags & FILEWRITE_OwnerOnly))
		{
			fchmod(file, (status.st_mode & 0777) | S_IWUSR);
		}
	}
	if (file < 0)
	{
		LogFailure(TEXT("write"), found);
		return nullptr;
	}
	const int64 position = writeFlags & FILEWRITE_Append ? lseek(file, 0, SEEK_END) : 0;
	return new FFileWriter(file, position, found, temporaryPath);
}

FFileStatData IFileManager::GetStatData(const TCHAR* path)
{
	FFileStatData data;
	const std::string found = FindFile(path);
	struct stat status;
	if (GetStatus(found, status))
	{
		data.bIsValid = true;
		data.bIsDirectory = S_ISDIR(status.st_mode);
		data.bIsReadOnly = IsReadOnlyFile(found, status);
		data.FileSize = data.bIsDirectory ? -1 : status.st_size;
		data.ModificationTime = ToDateTime(status.st_mtim);
	}
	return data;
}

bool IFileManager::FileExists(const TCHAR* path)
{
	const FFileStatData data = GetStatData(path);
	return data.bIsValid && !data.bIsDirectory;
}

bool IFileManager::DirectoryExists(const TCHAR* path)
{
	return GetStatData(path).bIsDirectory;
}

bool IFileManager::IsReadOnly(const TCHAR* path)
{
	return GetStatData(path).bIsReadOnly;
}

int64 IFileManager::FileSize(const TCHAR* path)
{
	return GetStatData(path).FileSize;
}

FDateTime IFileManager::GetTimeStamp(const TCHAR* path)
{
	return GetStatData(path).ModificationTime;
}

bool IFileManager::SetTimeStamp(const TCHAR* path, FDateTime time)
{
	const int64 ticks = (time - FDateTime::FromUnixTimestamp(0)).GetTicks();
	timespec times[2] = {};
	times[0].tv_nsec = UTIME_OMIT;
	times[1].tv_sec = ticks / ETimespan::TicksPerSecond;
	times[1].tv_nsec = ticks % ETimespan::TicksPerSecond * 100;
	return utimensat(AT_FDCWD, FindFile(path).c_str(), times, 0) == 0;
}

bool IFileManager::Delete(const TCHAR* path, bool requireExists, bool evenReadOnly, bool quiet)
{
	const std::string found = FindFile(path);
	struct stat status;
	if (!GetStatus(found, status))
	{
		return !requireExists;
	}
	errno = EACCES;
	const bool deleted =
		!S_ISDIR(status.st_mode) && (evenReadOnly || !IsReadOnlyFile(found, status)) && unlink(found.c_str()) == 0;
	if (!deleted && !quiet)
	{
		LogFailure(TEXT("delete"), found);
	}
	return deleted;
}

bool IFileManager::Move(const TCHAR* dest, const TCHAR* source, bool replace, bool evenIfReadOnly)
{
	const std::string from = FindFile(source);
	std::string to = FindFile(dest);
	struct stat fromStatus;
	struct stat toStatus;
	if (!GetStatus(from, fromStatus))
	{
		return false;
	}
	if (GetStatus(to, toStatus))
	{
		if (fromStatus.st_ino == toStatus.st_ino && fromStatus.st_dev == toStatus.st_dev)
		{
			// FindFile ignores letter case, so both paths can be the same file. Its name gets the letter case of `dest`.
			to = GetFolder(to) + FTCHARToUTF8(*FPaths::GetCleanFilename(dest)).Get();
		}
		else if (!replace || (!evenIfReadOnly && IsReadOnlyFile(to, toStatus)))
		{
			return false;
		}
	}
	MakeFolders(GetFolder(to));
	if (rename(from.c_str(), to.c_str()) == 0)
	{
		return true;
	}
	if (errno == EXDEV && S_ISREG(fromStatus.st_mode))
	{
		return Copy(dest, source, replace, evenIfReadOnly) == COPY_OK && Delete(source, true, true);
	}
	LogFailure(TEXT("move"), from);
	return false;
}

uint32 IFileManager::Copy(const TCHAR* dest, const TCHAR* source, bool replace, bool evenIfReadOnly)
{
	if (!replace && FileExists(dest))
	{
		return COPY_Fail;
	}
	const std::unique_ptr<FArchive> reader(CreateFileReader(source));
	if (!reader)
	{
		return COPY_Fail;
	}
	const std::unique_ptr<FArchive> writer(CreateFileWriter(dest, evenIfReadOnly ? FILEWRITE_EvenIfReadOnly : 0));
	if (!writer)
	{
		return COPY_Fail;
	}
	constexpr int64 pieceSize = 1 << 20;
	const std::unique_ptr<uint8[]> piece(new uint8[pieceSize]);
	for (int64 left = reader->TotalSize(); left > 0 && !reader->IsError(); left -= pieceSize)
	{
		const int64 length = FMath::Min(left, pieceSize);
		reader->Serialize(piece.get(), length);
		writer->Serialize(piece.get(), length);
	}
	if (reader->IsError())
	{
		writer->SetError();
	}
	return writer->Close() ? COPY_OK : COPY_Fail;
}

bool IFileManager::MakeDirectory(const TCHAR* path, bool tree)
{
	const std::string found = FindFile(path);
	return tree ? MakeFolders(found) : mkdir(found.c_str(), 0777) == 0 || DirectoryExists(path);
}

bool IFileManager::DeleteDirectory(const TCHAR* path, bool requireExists, bool tree)
{
	if (!DirectoryExists(path))
	{
		return !requireExists;
	}
	const std::string found = FindFile(path);
	if (tree)
	{
		IterateDirectory(path,
			[this](const TCHAR* entry, bool isFolder)
			{
				// For a link to a folder, unlink removes only the link. ENOENT means that the entry is already deleted.
				return unlink(FindFile(entry).c_str()) == 0 || errno == ENOENT ||
					   (isFolder && DeleteDirectory(entry, false, true));
			});
	}
	if (rmdir(found.c_str()) != 0)
	{
		LogFailure(TEXT("delete"), found);
		return false;
	}
	return true;
}

void IFileManager::FindFiles(TArray<FString>& outNames, const TCHAR* folder, const TCHAR* extension)
{
	FString ending = extension ? extension : TEXT("");
	if (!ending.IsEmpty() && !ending.StartsWith(TEXT(".")))
	{
		ending = TEXT(".") + ending;
	}
	IterateDirectory(folder,
		[&](const TCHAR* path, bool isFolder)
		{
			if (!isFolder && FStringView(path).EndsWith(ending))
			{
				outNames.Add(FPaths::GetCleanFilename(path));
			}
			return true;
		});
}

void IFileManager::FindFilesRecursive(
	TArray<FString>& outPaths, const TCHAR* folder, const TCHAR* name, bool files, bool folders, bool entersLinks)
{
	if (!entersLinks && IsLink(FindFile(folder)))
	{
		return;
	}
	IterateDirectory(folder,
		[&](const TCHAR* path, bool isFolder)
		{
			if ((isFolder ? folders : files) && FitsName(*FPaths::GetCleanFilename(path), name))
			{
				outPaths.Add(path);
			}
			if (isFolder)
			{
				FindFilesRecursive(outPaths, path, name, files, folders, entersLinks);
			}
			return true;
		});
}

bool IFileManager::IterateDirectory(const TCHAR* folder, FVisitor visitor)
{
	const std::string found = FindFile(folder);
	DIR* const entries = opendir(found.c_str());
	if (!entries)
	{
		return false;
	}
	// Reads all entries first, because visitors may add and delete files.
	TArray<TPair<FString, bool>> paths;
	while (const dirent* entry = readdir(entries))
	{
		// Skips names with a backslash. FindFile would take it for a slash, so the path could lead out of the folder.
		if (strcmp(entry->d_name, ".") != 0 && strcmp(entry->d_name, "..") != 0 && !strchr(entry->d_name, '\\'))
		{
			const FString path = FPaths::Combine(folder, FString(entry->d_name));
			// For links and on some file systems, d_type does not tell whether the entry is a folder.
			const bool isKnown = entry->d_type == DT_DIR || entry->d_type == DT_REG;
			paths.Add({path, isKnown ? entry->d_type == DT_DIR : DirectoryExists(*path)});
		}
	}
	closedir(entries);
	for (const auto& [path, isFolder] : paths)
	{
		if (!visitor(*path, isFolder))
		{
			return false;
		}
	}
	return true;
}

bool IFileManager::IterateDirectoryRecursively(const TCHAR* folder, FVisitor visitor)
{
	bool goOn = true;
	const auto visit = [&](const TCHAR* path, bool isFolder)
	{
		goOn = visitor(path, isFolder);
		if (goOn && isFolder)
		{
			IterateDirectoryRecursively(
				path, [&](const TCHAR* inner, bool isInnerFolder) { return goOn = visitor(inner, isInnerFolder); });
		}
		return goOn;
	};
	return IterateDirectory(folder, visit);
}
