#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Serialization/Archive.h"
#include "UObject/NameTypes.h"

// These classes write and read the world data of a save as a sequence of compressed blocks. Each block contains up to 131072 uncompressed
// bytes

/** Compresses the written data and appends it to an array. `Flush` or the destructor finishes the last block. */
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
	/** Number of uncompressed bytes that were written. */
	int64 Tell() override { return mRawBytesSerialized; }
	/** Time that was spent on compression. */
	double GetSeconds() const { return mSeconds; }
	FString GetArchiveName() const override { return TEXT("FArchiveSaveCompressedProxy64"); }

private:
	TArray64<uint8>& mCompressedData;
	/** Uncompressed bytes that do not fill a block yet. */
	TArray<uint8> mStaging;
	int64 mRawBytesSerialized = 0;
	double mSeconds = 0.;
	FName mFormat;
	ECompressionFlags mFlags;
	/**
	 * True while a finished block is compressed. Serialize() then receives the compressed bytes, and appends them to mCompressedData
	 * unchanged.
	 */
	bool mIsWritingBlock = false;
};

/** Reads compressed data. Can only move forward. Damaged data sets the error flag. */
class VARNHOLT_API FArchiveLoadCompressedProxy64 : public FArchive
{
public:
	FArchiveLoadCompressedProxy64(
		const TArray64<uint8>& compressedData, FName format = FName(), ECompressionFlags flags = COMPRESS_None);
	FArchiveLoadCompressedProxy64(const FArchiveLoadCompressedProxy64&) = delete;
	FArchiveLoadCompressedProxy64& operator=(const FArchiveLoadCompressedProxy64&) = delete;

	/** Skips the bytes if `data` is null. */
	void Serialize(void* data, int64 length) override;
	void Seek(int64 position) override;
	/** Number of uncompressed bytes that were read. */
	int64 Tell() override { return mRawBytesSerialized; }
	/** Time that was spent on decompression. */
	double GetSeconds() const { return mSeconds; }
	/** Number of uncompressed bytes that were not read yet. Calculated from the sizes of all blocks. */
	int64 BytesLeft() override;
	FString GetArchiveName() const override { return TEXT("FArchiveLoadCompressedProxy64"); }

private:
	/** Uncompressed and compressed size of a block. Stored in front of each block. */
	struct FBlockSizes
	{
		uint32 Raw = 0;
		uint32 Compressed = 0;
	};
	/** Reads the sizes of the block at the offset `place`. Returns false if they are invalid or missing. */
	bool PeekAtBlock(int64 place, FBlockSizes& out_sizes) const;
	void ReadBlock();
	/**
	 * Decompresses whole blocks of up to `length` bytes in total, on worker threads. Returns the number of decompressed bytes, or 0 for a
	 * small `length`.
	 */
	int64 ReadWholeBlocks(uint8* out, int64 length);

	const TArray64<uint8>& mCompressedData;
	int64 mCompressedOffset = 0;
	/** The last decompressed block. */
	TArray<uint8> mStaging;
	/** Number of bytes of this block that were already read. */
	int32 mStagingOffset = 0;
	int64 mRawBytesSerialized = 0;
	/** Total uncompressed size. -1 until BytesLeft() calculates it. */
	int64 mNumRawBytes = -1;
	double mSeconds = 0.;
	FName mFormat;
	ECompressionFlags mFlags;
	/** True while SerializeCompressed reads a block. Serialize() then returns compressed bytes, otherwise decompressed bytes. */
	bool mIsReadingBlock = false;
};

/** A part of the world data, compressed separately on any thread. The compressed parts can be appended to each other. */
struct VARNHOLT_API FCompressedPiece
{
	TArray64<uint8> Blocks;
	/** Uncompressed size. */
	int64 NumBytes = 0;
	/** Time that a worker thread has spent on the compression. */
	double Seconds = 0.;
};
