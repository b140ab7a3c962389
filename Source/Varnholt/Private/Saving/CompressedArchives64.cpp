#include "Saving/CompressedArchives64.h"

#include "Async/ParallelFor.h"
#include "HAL/PlatformTime.h"
#include "Templates/Atomic.h"

#include <string.h>

static constexpr int32 BlockBytes = 131072;

FArchiveSaveCompressedProxy64::FArchiveSaveCompressedProxy64(
	TArray64<uint8>& compressedData, FName format, ECompressionFlags flags)
	: mCompressedData(compressedData), mFormat(format), mFlags(flags)
{
	SetIsSaving(true);
	SetIsPersistent(true);
	mStaging.Reserve(BlockBytes);
}

FArchiveSaveCompressedProxy64::~FArchiveSaveCompressedProxy64()
{
	Flush();
}

void FArchiveSaveCompressedProxy64::Serialize(void* data, int64 length)
{
	const uint8* bytes = static_cast<const uint8*>(data);
	if (mIsWritingBlock)
	{
		mCompressedData.Append(bytes, length);
		return;
	}
	while (length > 0)
	{
		const int32 piece = int32(FMath::Min<int64>(length, BlockBytes - mStaging.Num()));
		mStaging.Append(bytes, piece);
		bytes += piece;
		length -= piece;
		mRawBytesSerialized += piece;
		if (mStaging.Num() == BlockBytes)
		{
			Flush();
		}
	}
}

void FArchiveSaveCompressedProxy64::Flush()
{
	if (!mStaging.IsEmpty())
	{
		const double startTime = FPlatformTime::Seconds();
		mIsWritingBlock = true;
		SerializeCompressed(mStaging.GetData(), mStaging.Num(), mFormat, mFlags);
		mIsWritingBlock = false;
		mSeconds += FPlatformTime::Seconds() - startTime;
		mStaging.Reset();
	}
}

FArchiveLoadCompressedProxy64::FArchiveLoadCompressedProxy64(
	const TArray64<uint8>& compressedData, FName format, ECompressionFlags flags)
	: mCompressedData(compressedData), mFormat(format), mFlags(flags)
{
	SetIsLoading(true);
	SetIsPersistent(true);
}

void FArchiveLoadCompressedProxy64::Serialize(void* data, int64 length)
{
	uint8* out = static_cast<uint8*>(data);
	if (length == 0)
	{
		// There is nothing to copy. The pointer may be null in this case.
		return;
	}
	if (mIsReadingBlock)
	{
		if (length > mCompressedData.Num() - mCompressedOffset)
		{
			SetError();
			memset(out, 0, length);
			return;
		}
		memcpy(out, mCompressedData.GetData() + mCompressedOffset, length);
		mCompressedOffset += length;
		return;
	}
	while (length > 0)
	{
		if (mStagingOffset == mStaging.Num())
		{
			if (const int64 read = out ? ReadWholeBlocks(out, length) : 0)
			{
				out += read;
				length -= read;
				continue;
			}
			ReadBlock();
			if (mStaging.IsEmpty())
			{
				SetError();
				if (out)
				{
					memset(out, 0, length);
				}
				return;
			}
		}
		const int32 piece = int32(FMath::Min<int64>(length, mStaging.Num() - mStagingOffset));
		if (out)
		{
			memcpy(out, mStaging.GetData() + mStagingOffset, piece);
			out += piece;
		}
		mStagingOffset += piece;
		mRawBytesSerialized += piece;
		length -= piece;
	}
}

bool FArchiveLoadCompressedProxy64::PeekAtBlock(int64 place, FBlockSizes& out_sizes) const
{
	const int64 left = mCompressedData.Num() - place - int64(sizeof(out_sizes));
	if (left < 0)
	{
		return false;
	}
	memcpy(&out_sizes, mCompressedData.GetData() + place, sizeof(out_sizes));
	return out_sizes.Raw > 0 && out_sizes.Raw <= uint32(BlockBytes) && out_sizes.Compressed <= left;
}

int64 FArchiveLoadCompressedProxy64::BytesLeft()
{
	if (mIsReadingBlock)
	{
		return mCompressedData.Num() - mCompressedOffset;
	}
	if (mNumRawBytes < 0)
	{
		mNumRawBytes = mRawBytesSerialized + mStaging.Num() - mStagingOffset;
		FBlockSizes sizes;
		for (int64 place = mCompressedOffset; PeekAtBlock(place, sizes); place += sizeof(sizes) + sizes.Compressed)
		{
			mNumRawBytes += sizes.Raw;
		}
	}
	return mNumRawBytes - mRawBytesSerialized;
}

void FArchiveLoadCompressedProxy64::ReadBlock()
{
	int64 length = 0;
	if (!IsError() && mCompressedOffset < mCompressedData.Num())
	{
		const double startTime = FPlatformTime::Seconds();
		mStaging.SetNumUninitialized(BlockBytes);
		mIsReadingBlock = true;
		SerializeCompressedNew(mStaging.GetData(), BlockBytes, mFormat, mFormat, mFlags, false, &length);
		mIsReadingBlock = false;
		mSeconds += FPlatformTime::Seconds() - startTime;
	}
	mStaging.SetNumUninitialized(int32(length));
	mStagingOffset = 0;
}

int64 FArchiveLoadCompressedProxy64::ReadWholeBlocks(uint8* out, int64 length)
{
	struct FBlock
	{
		int64 Place;
		int64 Start;
		uint32 NumBytes;
	};
	constexpr int32 fewest = 8;
	if (IsError() || length < fewest * BlockBytes)
	{
		return 0;
	}
	const double startTime = FPlatformTime::Seconds();
	TArray<FBlock> blocks;
	int64 place = mCompressedOffset;
	int64 read = 0;
	for (;;)
	{
		FBlockSizes sizes;
		// Stops at a block that is invalid or only partly needed. ReadBlock() handles it later.
		if (!PeekAtBlock(place, sizes) || sizes.Raw > length - read)
		{
			break;
		}
		blocks.Add({place, read, sizes.Raw});
		place += sizeof(sizes) + sizes.Compressed;
		read += sizes.Raw;
	}

	TAtomic<bool> isDamaged = false;
	ParallelFor(TEXT("ReadWholeBlocks"), blocks.Num(), fewest,
		[&](int32 index)
		{
			const FBlock& block = blocks[index];
			FArchiveLoadCompressedProxy64 reader(mCompressedData, mFormat, mFlags);
			reader.mCompressedOffset = block.Place;
			reader.mIsReadingBlock = true;
			reader.SerializeCompressed(out + block.Start, block.NumBytes, mFormat, mFlags);
			if (reader.IsError())
			{
				isDamaged = true;
			}
		});
	if (isDamaged)
	{
		SetError();
		memset(out, 0, read);
	}
	mCompressedOffset = place;
	mRawBytesSerialized += read;
	mSeconds += FPlatformTime::Seconds() - startTime;
	return read;
}

void FArchiveLoadCompressedProxy64::Seek(int64 position)
{
	const int64 Difference = position - Tell();
	check(Difference >= 0);
	Serialize(nullptr, Difference);
}
