#pragma once

#include "Serialization/Archive.h"

#include <memory>
#include <string>

/** Reads from an open file and closes it in the destructor. */
class FFileReader final : public FArchive
{
public:
	FFileReader(int file, int64 size, std::string path);
	~FFileReader() override;
	FFileReader(const FFileReader&) = delete;
	FFileReader& operator=(const FFileReader&) = delete;

	void Serialize(void* data, int64 length) override;
	int64 Tell() override { return Position; }
	int64 TotalSize() override { return Size; }
	void Seek(int64 position) override;
	bool Close() override;
	FString GetArchiveName() const override;

private:
	/** Reads `length` bytes from the file, beginning at Position. */
	bool Read(uint8* out, int64 length);

	int File;
	int64 Size;
	int64 Position = 0;
	const std::string Path;

	/** Content of the file from BufferStart to BufferEnd. */
	std::unique_ptr<uint8[]> Buffer;
	int64 BufferStart = 0;
	int64 BufferEnd = 0;
};

/** Writes to an open file and closes it. A temporary file is renamed when it is complete. */
class FFileWriter final : public FArchive
{
public:
	/** @param temporaryPath   path of the file until it is complete, or empty if it is written in place */
	FFileWriter(int file, int64 position, std::string path, std::string temporaryPath);
	~FFileWriter() override;
	FFileWriter(const FFileWriter&) = delete;
	FFileWriter& operator=(const FFileWriter&) = delete;

	void Serialize(void* data, int64 length) override;
	int64 Tell() override { return Position + Buffered; }
	int64 TotalSize() override;
	void Seek(int64 position) override;
	void Flush() override;
	bool Close() override;
	FString GetArchiveName() const override;

private:
	void Write(const uint8* data, int64 length);

	int File;
	/** File position at which the buffer will be written. */
	int64 Position;
	const std::string Path;
	const std::string TemporaryPath;
	std::unique_ptr<uint8[]> Buffer;
	int64 Buffered = 0;
};
