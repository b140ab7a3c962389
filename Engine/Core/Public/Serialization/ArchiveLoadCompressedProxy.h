#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/** Reads back what FArchiveSaveCompressedProxy wrote. Only goes forward. */
class ENGINE_API FArchiveLoadCompressedProxy : public FArchive
{
public:
	FArchiveLoadCompressedProxy(
		const TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags = COMPRESS_None);
	FArchiveLoadCompressedProxy(const FArchiveLoadCompressedProxy&) = delete;
	FArchiveLoadCompressedProxy& operator=(const FArchiveLoadCompressedProxy&) = delete;

	/** Null for `data` skips. */
	void Serialize(void* data, int64 length) override;
	void Seek(int64 position) override;
	/** The number of bytes given out. */
	int64 Tell() override { return RawBytesSerialized; }
	FString GetArchiveName() const override;

private:
	void ReadBlock();

	const TArray<uint8>& CompressedData;
	int64 CompressedOffset = 0;
	/** The last block, and how much of it was given out. */
	TArray<uint8> Staging;
	int64 StagingOffset = 0;
	int64 RawBytesSerialized = 0;
	FName CompressionFormat;
	ECompressionFlags CompressionFlags;
	/** While a block is being read, its bytes are asked for through Serialize and come from the array as they are. */
	bool bSerializingBlock = false;
};
