#pragma once

#include "Containers/Array.h"

/** Writable reference to one bit of an array. */
class FBitReference
{
public:
	FBitReference(uint32& word, uint32 mask) : Word(word), Mask(mask) {}

	operator bool() const { return (Word & Mask) != 0; }
	const FBitReference& operator=(bool value) const
	{
		Word = value ? Word | Mask : Word & ~Mask;
		return *this;
	}
	const FBitReference& operator=(const FBitReference& other) const { return *this = bool(other); }

private:
	uint32& Word;
	uint32 Mask;
};

/** Dynamic array of bits, packed in words. Unused bits of the last word are always 0. */
template <typename Allocator = FDefaultAllocator>
class TBitArray
{
public:
	static constexpr int32 BitsPerWord = 32;

	TBitArray() = default;
	TBitArray(bool value, int32 count) { Init(value, count); }

	int32 Num() const { return NumBits; }
	bool IsEmpty() const { return NumBits == 0; }
	bool IsValidIndex(int32 index) const { return index >= 0 && index < NumBits; }
	FBitReference operator[](int32 index)
	{
		CheckIndex(index);
		return FBitReference(Words.GetData()[index / BitsPerWord], 1u << (index % BitsPerWord));
	}
	bool operator[](int32 index) const
	{
		CheckIndex(index);
		return Words.GetData()[index / BitsPerWord] >> (index % BitsPerWord) & 1;
	}
	const uint32* GetData() const { return Words.GetData(); }

	void Init(bool value, int32 count)
	{
		Reset();
		SetNum(count, value);
	}
	int32 Add(bool value)
	{
		SetNum(NumBits + 1, value);
		return NumBits - 1;
	}
	/** New bits are set to `value`. */
	void SetNum(int32 newNum, bool value)
	{
		check(newNum >= 0);
		const int32 oldNum = NumBits;
		Words.SetNum((newNum + BitsPerWord - 1) / BitsPerWord, false);
		NumBits = newNum;
		if (newNum > oldNum)
		{
			SetRange(oldNum, newNum - oldNum, value);
		}
		else if (newNum % BitsPerWord)
		{
			Words.Last() &= MaskBelow(newNum % BitsPerWord);
		}
	}
	void SetRange(int32 index, int32 count, bool value)
	{
		check(index >= 0 && count >= 0 && count <= NumBits - index);
		for (const int32 end = index + count; index < end;)
		{
			const int32 first = index % BitsPerWord;
			const int32 inWord = end - index < BitsPerWord - first ? end - index : BitsPerWord - first;
			const uint32 mask = MaskBelow(inWord) << first;
			uint32& word = Words[index / BitsPerWord];
			word = value ? word | mask : word & ~mask;
			index += inWord;
		}
	}
	/** Removes all bits and keeps the memory. */
	void Reset()
	{
		Words.Reset();
		NumBits = 0;
	}
	void Empty()
	{
		Words.Empty();
		NumBits = 0;
	}

	/** Returns the index of the first bit with this value at or after `index`, or INDEX_NONE. */
	int32 FindFrom(bool value, int32 index) const
	{
		const uint32 flip = value ? 0 : ~0u;
		uint32 mask = ~0u << (index % BitsPerWord);
		for (int32 word = index / BitsPerWord; word < Words.Num(); ++word, mask = ~0u)
		{
			if (const uint32 found = (Words.GetData()[word] ^ flip) & mask)
			{
				const int32 bit = word * BitsPerWord + __builtin_ctz(found);
				return bit < NumBits ? bit : int32(INDEX_NONE);
			}
		}
		return INDEX_NONE;
	}
	int32 Find(bool value) const { return FindFrom(value, 0); }
	bool Contains(bool value) const { return Find(value) != INDEX_NONE; }

	friend bool operator==(const TBitArray& a, const TBitArray& b) { return a.NumBits == b.NumBits && a.Words == b.Words; }

private:
	/** Mask of the lowest `count` bits. `count` must be 1 to 32. */
	static uint32 MaskBelow(int32 count) { return ~0u >> (BitsPerWord - count); }
	void CheckIndex(int32 index) const
	{
		if (UNLIKELY(!IsValidIndex(index)))
		{
			UE::Containers::ReportBadIndex(index, NumBits);
		}
	}

	TArray<uint32, Allocator> Words;
	int32 NumBits = 0;
};

/** Iterates over the bits that are 1: `for (TConstSetBitIterator It(bits); It; ++It)`. */
template <typename Allocator = FDefaultAllocator>
class TConstSetBitIterator
{
public:
	explicit TConstSetBitIterator(const TBitArray<Allocator>& bits, int32 startIndex = 0)
		: Bits(bits), Index(bits.FindFrom(true, startIndex))
	{
	}

	explicit operator bool() const { return Index != INDEX_NONE; }
	TConstSetBitIterator& operator++()
	{
		Index = Bits.FindFrom(true, Index + 1);
		return *this;
	}
	int32 GetIndex() const { return Index; }

private:
	const TBitArray<Allocator>& Bits;
	int32 Index;
};
