#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Serialization/Archive.h"
#include "UObject/NameTypes.h"

// The bodies of saves: compressed blocks of up to 131072 bytes, one behind the other.

/** Compresses what is written to it into an array. `Flush` or the destructor ends the last block. */
class VARNHOLT_API FArchiveSaveCompressedProxy64 : public FArchive
{
public:
	FArchiveSaveCompressedProxy64(
		TArray64<uint8>& compressedData, FName format = FName(), ECompressionFlags flags = COMPRESS_None);
	~FArchiveSaveCompressedProxy64() override;
	FArchiveSaveCompressedProxy64(const FArchiveSaveCompressedProxy64&) = delete;
	FArchiveSaveCompressedProxy64& operator=(const FArchiveSaveCompressedProxy64&) = delete;

	void Serialize(void* data, int64 length) override;
	void Flush() override;
	/** The number of bytes taken in. */
	int64 Tell() override { return mRawBytesSerialized; }
	FString GetArchiveName() const override { return TEXT("FArchiveSaveCompressedProxy64"); }

private:
	TArray64<uint8>& mCompressedData;
	/** Raw bytes that do not fill a block yet. */
	TArray<uint8> mStaging;
	int64 mRawBytesSerialized = 0;
	FName mFormat;
	ECompressionFlags mFlags;
	/** A finished block comes back through Serialize, and goes to the array as it is. */
	bool mIsWritingBlock = false;
};

/** Reads it back. Only goes forward; damage sets the error flag. */
class VARNHOLT_API FArchiveLoadCompressedProxy64 : public FArchive
{
public:
	FArchiveLoadCompressedProxy64(
		const TArray64<uint8>& compressedData, FName format = FName(), ECompressionFlags flags = COMPRESS_None);
	FArchiveLoadCompressedProxy64(const FArchiveLoadCompressedProxy64&) = delete;
	FArchiveLoadCompressedProxy64& operator=(const FArchiveLoadCompressedProxy64&) = delete;

	/** Null for `data` skips. */
	void Serialize(void* data, int64 length) override;
	void Seek(int64 position) override;
	/** The number of bytes given out. */
	int64 Tell() override { return mRawBytesSerialized; }
	/** By what the blocks say of themselves, so that whoever reads a large array makes room for it once. */
	int64 BytesLeft() override;
	FString GetArchiveName() const override { return TEXT("FArchiveLoadCompressedProxy64"); }

private:
	/** How many bytes a block holds, and how many it takes behind these two numbers. */
	struct FBlockSizes
	{
		uint32 Raw = 0;
		uint32 Compressed = 0;
	};
	/** False at the end, and for whatever makes no sense. */
	bool PeekAtBlock(int64 place, FBlockSizes& out_sizes) const;
	void ReadBlock();
	/** Unpacks as many blocks as fit, on all cores. Returns how many bytes came; 0 where there are too few. */
	int64 ReadWholeBlocks(uint8* out, int64 length);

	const TArray64<uint8>& mCompressedData;
	int64 mCompressedOffset = 0;
	/** The last block, and how much of it was given out. */
	TArray<uint8> mStaging;
	int32 mStagingOffset = 0;
	int64 mRawBytesSerialized = 0;
	/** Of all blocks together; -1 until somebody asks. */
	int64 mNumRawBytes = -1;
	FName mFormat;
	ECompressionFlags mFlags;
	/** The bytes of a block are asked for through Serialize, and come from the array as they are. */
	bool mIsReadingBlock = false;
};

/** Bytes that were compressed by themselves, on whichever thread had them. One piece behind the other is a body again. */
struct VARNHOLT_API FCompressedPiece
{
	FCompressedPiece() = default;
	explicit FCompressedPiece(const TArray64<uint8>& bytes);

	TArray64<uint8> Blocks;
	/** Before they were compressed. */
	int64 NumBytes = 0;
};
