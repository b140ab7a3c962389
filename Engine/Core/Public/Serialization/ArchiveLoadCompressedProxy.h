#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/** Reads the data that FArchiveSaveCompressedProxy wrote. Cannot seek backward. */
class ENGINE_API FArchiveLoadCompressedProxy : public FArchive
{
public:
	FArchiveLoadCompressedProxy(
		const TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags = COMPRESS_None);
	FArchiveLoadCompressedProxy(const FArchiveLoadCompressedProxy&) = delete;
	FArchiveLoadCompressedProxy& operator=(const FArchiveLoadCompressedProxy&) = delete;

	/** Reads bytes. If `data` is null, skips them. */
	void Serialize(void* data, int64 length) override;
	void Seek(int64 position) override;
	/** Returns the number of uncompressed bytes that were read. */
	int64 Tell() override { return RawBytesSerialized; }
	FString GetArchiveName() const override;

private:
	void ReadBlock();

	const TArray<uint8>& CompressedData;
	int64 CompressedOffset = 0;
	/** The last decompressed block. */
	TArray<uint8> Staging;
	/** Number of bytes in Staging that were already read. */
	int64 StagingOffset = 0;
	int64 RawBytesSerialized = 0;
	FName CompressionFormat;
	ECompressionFlags CompressionFlags;
	/** True while ReadBlock decompresses a block. The decompression calls Serialize to read the compressed bytes. */
	bool bSerializingBlock = false;
};
