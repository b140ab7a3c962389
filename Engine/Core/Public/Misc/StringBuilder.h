#pragma once

#include "Containers/StringView.h"
#include "Misc/StringFormat.h"

/**
 * Puts a text together in place; it goes to the heap only when it outgrows the buffer it was given.
 *
 * Functions that write text take this base; callers make a `TStringBuilder` of a fitting size on the stack.
 */
class ENGINE_API FStringBuilderBase
{
public:
	FStringBuilderBase(const FStringBuilderBase&) = delete;
	FStringBuilderBase& operator=(const FStringBuilderBase&) = delete;

	int32 Len() const { return Length; }
	const TCHAR* GetData() const { return Text; }
	/** The text with its terminating zero, valid until the next change. */
	const TCHAR* ToString() const;
	const TCHAR* operator*() const { return ToString(); }
	FStringView ToView() const { return FStringView(Text, Length); }
	operator FStringView() const { return ToView(); }

	void Reset() { Length = 0; }
	void RemoveSuffix(int32 count) { Length -= count; }

	FStringBuilderBase& Append(FStringView text);
	FStringBuilderBase& AppendChar(TCHAR c)
	{
		*Extend(1) = c;
		return *this;
	}
	/** Narrow text in UTF-8. */
	FStringBuilderBase& AppendUtf8(const ANSICHAR* text, int32 length);
	template <typename... Args>
	FStringBuilderBase& Appendf(const TCHAR* format, Args... args)
	{
		FormatText(*this, format, {args...});
		return *this;
	}

	/** Makes the text `count` characters longer and gives the place where they are to be written. */
	TCHAR* Extend(int32 count)
	{
		if (UNLIKELY(count >= Capacity - Length))
		{
			Grow(count);
		}
		Length += count;
		return Text + Length - count;
	}

protected:
	FStringBuilderBase(TCHAR* buffer, int32 capacity) : Text(buffer), Capacity(capacity), Buffer(buffer) {}
	~FStringBuilderBase();

private:
	void Grow(int32 count);

	TCHAR* Text;
	int32 Length = 0;
	int32 Capacity;
	TCHAR* Buffer;
};

/** A builder with room for `Size` characters, the terminating zero included, on the stack. */
template <int32 Size>
class TStringBuilder : public FStringBuilderBase
{
public:
	TStringBuilder() : FStringBuilderBase(Storage, Size) {}

private:
	TCHAR Storage[Size];
};
