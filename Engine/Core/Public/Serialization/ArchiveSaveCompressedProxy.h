#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/** Compresses what is written to it into an array, in blocks of 131072 bytes. `Flush` or the destructor ends the last one. */
class ENGINE_API FArchiveSaveCompressedProxy : public FArchive
{
public:
	FArchiveSaveCompressedProxy(TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags = COMPRESS_None);
	~FArchiveSaveCompressedProxy() override;
	FArchiveSaveCompressedProxy(const FArchiveSaveCompressedProxy&) = delete;
	FArchiveSaveCompressedProxy& operator=(const FArchiveSaveCompressedProxy&) = delete;

	void Serialize(void* data, int64 length) override;
	/** Writes what has gathered as a block of its own. */
	void Flush() override;
	/** The number of bytes taken in. */
	int64 Tell() override { return RawBytesSerialized; }
	FString GetArchiveName() const override;

private:
	TArray<uint8>& CompressedData;
	/** Raw bytes that do not fill a block yet. */
	TArray<uint8> Staging;
	int64 RawBytesSerialized = 0;
	FName CompressionFormat;
	ECompressionFlags CompressionFlags;
	/** While a block is being written, its bytes come back through Serialize and go to the array as they are. */
	bool bSerializingBlock = false;
};
