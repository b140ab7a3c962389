#pragma once

#include "Containers/StringView.h"
#include "Misc/StringFormat.h"

/**
 * Builds a text in a fixed buffer. Allocates memory only if the text is too long for this buffer.
 *
 * Functions that write text have a parameter of this base class. Their callers create a `TStringBuilder` of a suitable size on the stack.
 */
class ENGINE_API FStringBuilderBase
{
public:
	FStringBuilderBase(const FStringBuilderBase&) = delete;
	FStringBuilderBase& operator=(const FStringBuilderBase&) = delete;

	int32 Len() const { return Length; }
	const TCHAR* GetData() const { return Text; }
	/** Returns the zero-terminated text, which is valid until the next change. */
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
	FStringBuilderBase& AppendUtf8(const ANSICHAR* text, int32 length);
	template <typename... Args>
	FStringBuilderBase& Appendf(const TCHAR* format, Args... args)
	{
		FormatText(*this, format, {args...});
		return *this;
	}

	/** Makes the text `count` characters longer and returns the address of the new characters. The caller has to write them. */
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

/** Builder with a buffer of `Size` characters on the stack, including the terminating zero. */
template <int32 Size>
class TStringBuilder : public FStringBuilderBase
{
public:
	TStringBuilder() : FStringBuilderBase(Storage, Size) {}

private:
	TCHAR Storage[Size];
};
