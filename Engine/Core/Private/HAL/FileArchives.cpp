#include "HAL/FileArchives.h"

#include "Containers/String.h"
#include "Logging/LogMacros.h"

#include <algorithm>
#include <errno.h>
#include <stdio.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr int64 BufferSize = 65536;

FFileReader::FFileReader(int file, int64 size, std::string path)
	: File(file), Size(size), Path(std::move(path)), Buffer(new uint8[BufferSize])
{
	SetIsLoading(true);
	SetIsPersistent(true);
}

FFileReader::~FFileReader()
{
	Close();
}

void FFileReader::Serialize(void* data, int64 length)
{
	uint8* out = static_cast<uint8*>(data);
	if (length <= 0)
	{
		return;
	}
	if (ArIsError || length > Size - Position)
	{
		ArIsError = true;
		memset(out, 0, length);
		return;
	}
	while (length > 0)
	{
		if (Position < BufferStart || Position >= BufferEnd)
		{
			if (length >= BufferSize)
			{
				if (!Read(out, length))
				{
					memset(out, 0, length);
				}
				Position += length;
				return;
			}
			BufferStart = Position;
			BufferEnd = Position + std::min(BufferSize, Size - Position);
			if (!Read(Buffer.get(), BufferEnd - BufferStart))
			{
				memset(out, 0, length);
				BufferEnd = BufferStart;
				return;
			}
		}
		const int64 piece = std::min(length, BufferEnd - Position);
		memcpy(out, Buffer.get() + (Position - BufferStart), piece);
		out += piece;
		Position += piece;
		length -= piece;
	}
}

bool FFileReader::Read(uint8* out, int64 length)
{
	for (int64 offset = Position; length > 0;)
	{
		const ssize_t count = pread(File, out, length, offset);
		if (count < 0 && errno == EINTR)
		{
			continue;
		}
		if (count <= 0)
		{
			UE_LOG(LogSerialization, Error, TEXT("Cannot read on in %S: %S"), Path.c_str(),
				count < 0 ? strerror(errno) : "it became shorter");
			ArIsError = true;
			return false;
		}
		out += count;
		offset += count;
		length -= count;
	}
	return true;
}

void FFileReader::Seek(int64 position)
{
	if (position < 0 || position > Size)
	{
		SetError();
		return;
	}
	Position = position;
}

bool FFileReader::Close()
{
	if (File >= 0)
	{
		close(File);
		File = -1;
		Size = Position;
	}
	return !IsError();
}

FString FFileReader::GetArchiveName() const
{
	return FString(Path.c_str());
}

FFileWriter::FFileWriter(int file, int64 position, std::string path, std::string temporaryPath)
	: File(file)
	, Position(position)
	, Path(std::move(path))
	, TemporaryPath(std::move(temporaryPath))
	, Buffer(new uint8[BufferSize])
{
	SetIsSaving(true);
	SetIsPersistent(true);
}

FFileWriter::~FFileWriter()
{
	Close();
}

void FFileWriter::Serialize(void* data, int64 length)
{
	if (length <= 0)
	{
		return;
	}
	if (Buffered + length > BufferSize)
	{
		Flush();
	}
	if (length >= BufferSize)
	{
		Write(static_cast<const uint8*>(data), length);
		return;
	}
	memcpy(Buffer.get() + Buffered, data, length);
	Buffered += length;
}

void FFileWriter::Flush()
{
	const int64 length = Buffered;
	Buffered = 0;
	Write(Buffer.get(), length);
}

void FFileWriter::Write(const uint8* data, int64 length)
{
	while (length > 0 && !IsError())
	{
		const ssize_t count = pwrite(File, data, length, Position);
		if (count < 0 && errno == EINTR)
		{
			continue;
		}
		if (count <= 0)
		{
			UE_LOG(LogSerialization, Error, TEXT("Cannot write %S: %S"), Path.c_str(), strerror(errno));
			SetError();
			return;
		}
		data += count;
		Position += count;
		length -= count;
	}
}

int64 FFileWriter::TotalSize()
{
	struct stat status = {};
	fstat(File, &status);
	return std::max<int64>(status.st_size, Tell());
}

void FFileWriter::Seek(int64 position)
{
	Flush();
	Position = position;
}

bool FFileWriter::Close()
{
	if (File < 0)
	{
		return !IsError();
	}
	Flush();
	// Writes the content to the disk before renaming. Otherwise, a power failure could leave an empty file.
	if (!TemporaryPath.empty() && !IsError() && fsync(File) != 0)
	{
		SetError();
	}
	if (close(File) != 0)
	{
		SetError();
	}
	File = -1;
	if (!TemporaryPath.empty() && (IsError() || rename(TemporaryPath.c_str(), Path.c_str()) != 0))
	{
		UE_LOG(LogSerialization, Error, TEXT("%S was not written; an older file stays as it was"), Path.c_str());
		SetError();
		unlink(TemporaryPath.c_str());
	}
	return !IsError();
}

FString FFileWriter::GetArchiveName() const
{
	return FString(Path.c_str());
}
