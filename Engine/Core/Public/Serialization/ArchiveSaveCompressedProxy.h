#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/**
 * Compresses the data that is written to it, and appends the result to an array. The data is compressed in blocks of 131072 bytes. `Flush`
 * or the destructor writes the last block.
 */
class ENGINE_API FArchiveSaveCompressedProxy : public FArchive
{
public:
	FArchiveSaveCompressedProxy(TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags = COMPRESS_None);
	~FArchiveSaveCompressedProxy() override;
	FArchiveSaveCompressedProxy(const FArchiveSaveCompressedProxy&) = delete;
	FArchiveSaveCompressedProxy& operator=(const FArchiveSaveCompressedProxy&) = delete;

	void Serialize(void* data, int64 length) override;
	/** Writes the buffered bytes as a separate block. */
	void Flush() override;
	/** Returns the number of uncompressed bytes that were written. */
	int64 Tell() override { return RawBytesSerialized; }
	FString GetArchiveName() const override;

private:
	TArray<uint8>& CompressedData;
	/** Uncompressed bytes that do not fill a block yet. */
	TArray<uint8> Staging;
	int64 RawBytesSerialized = 0;
	FName CompressionFormat;
	ECompressionFlags CompressionFlags;
	/** True while Flush writes a compressed block. Serialize then appends the bytes to CompressedData without compressing them again. */
	bool bSerializingBlock = false;
};
