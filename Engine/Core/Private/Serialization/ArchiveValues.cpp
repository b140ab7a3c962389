#include "Serialization/ArchiveValues.h"

#include "Containers/String.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Math.h"
#include "Math/Plane.h"
#include "Math/Vector4.h"
#include "Misc/DateTime.h"
#include "Misc/FrameTime.h"
#include "Misc/Guid.h"
#include "Misc/StringBuilder.h"

#include <algorithm>
#include <string.h>

namespace
{
	/** Number of characters that are converted at a time. */
	constexpr int32 ChunkLength = 512;

	void WriteText(FArchive& archive, FStringView text)
	{
		const TCHAR* const end = text.end();
		// Combines all characters with OR. The result shows whether any character is above 127. This is faster than testing each character.
		uint32 bits = 0;
		for (const TCHAR c : text)
		{
			bits |= c;
		}
		const bool wide = bits > 127;
		int32 count = text.IsEmpty() ? 0 : wide ? -(text.Len() + 1) : text.Len() + 1;
		archive << count;
		if (count == 0)
		{
			return;
		}
		if (wide)
		{
			TCHAR terminator = 0;
			archive.SerializeNumbers(const_cast<TCHAR*>(text.begin()), text.Len(), sizeof(TCHAR));
			archive << terminator;
			return;
		}
		ANSICHAR chunk[ChunkLength];
		for (const TCHAR* c = text.begin();;)
		{
			const int32 length = int32(std::min<int64>(end - c, ChunkLength - 1));
			std::copy_n(c, length, chunk);
			c += length;
			chunk[length] = 0;
			archive.Serialize(chunk, length + (c == end));
			if (c == end)
			{
				return;
			}
		}
	}

	void ReadCharacters(FArchive& archive, TCHAR* out, int32 count, bool wide)
	{
		if (wide)
		{
			archive.SerializeNumbers(out, count, sizeof(TCHAR));
			return;
		}
		uint8 chunk[ChunkLength];
		for (TCHAR* const end = out + count; out != end;)
		{
			const int32 length = int32(std::min<int64>(end - out, ChunkLength));
			archive.Serialize(chunk, length);
			out = std::copy_n(chunk, length, out);
		}
	}

	/**
	 * Reads `count` characters, which are wide if `count` is negative. `extend(n)` provides memory for n more characters. Returns the
	 * length without the terminating zero, or 0 after an error.
	 */
	template <typename Function>
	int32 ReadText(FArchive& archive, int32 count, Function extend)
	{
		const bool wide = count < 0;
		const int64 length = wide ? -int64(count) : count;
		if (length > INT32_MAX)
		{
			archive.SetError();
		}
		if (archive.IsError() || !archive.AcceptCount(length, wide ? sizeof(TCHAR) : 1, sizeof(TCHAR)))
		{
			return 0;
		}
		for (int64 done = 0; done < length && !archive.IsError();)
		{
			const int64 step = std::max(std::min(length - done, done), archive.GetLoadStep(length - done, sizeof(TCHAR)));
			ReadCharacters(archive, extend(int32(step)), int32(step), wide);
			done += step;
		}
		return archive.IsError() || length == 0 ? 0 : int32(length) - 1;
	}

	/** Cache of recently read names. Archives repeat a few names very often, and the name table is slower. */
	class FRecentNames
	{
	public:
		static constexpr int32 MaxLength = 55;

		FName Get(const uint8* text, int32 length)
		{
			FEntry& entry = Entries[Hash(text, length) % UE_ARRAY_COUNT(Entries)];
			if (entry.Length != length || memcmp(entry.Text, text, length) != 0)
			{
				TCHAR characters[MaxLength];
				std::copy_n(text, length, characters);
				entry.Name = FName(FStringView(characters, length));
				entry.Length = length;
				memcpy(entry.Text, text, length);
			}
			return entry.Name;
		}

	private:
		/** Hashes the first and the last bytes, because similar names rarely share both. */
		static uint32 Hash(const uint8* text, int32 length)
		{
			uint64 first = 0;
			uint64 last = 0;
			if (length >= int32(sizeof(first)))
			{
				memcpy(&first, text, sizeof(first));
				memcpy(&last, text + length - sizeof(last), sizeof(last));
			}
			else
			{
				memcpy(&first, text, length);
			}
			return uint32(((first * 0x9E3779B97F4A7C15 ^ last) + length) * 0xD6E8FEB86659FD93 >> 40);
		}

		struct FEntry
		{
			FName Name;
			int32 Length = 0;
			uint8 Text[MaxLength];
		};
		FEntry Entries[512];
	};

	/** Caches the serialized text of recently written names. */
	class FRecentTexts
	{
	public:
		void Write(FArchive& archive, FName name)
		{
			FEntry& entry = Entries[GetTypeHash(name) >> 23];
			static_assert(UE_ARRAY_COUNT(FRecentTexts::Entries) == 1 << (32 - 23));
			if (entry.Name != name || entry.Count == 0)
			{
				TStringBuilder<ChunkLength> builder;
				name.AppendString(builder);
				const FStringView text = builder.ToView();
				if (text.Len() > FRecentNames::MaxLength ||
					std::any_of(text.begin(), text.end(), [](TCHAR c) { return c > 127; }))
				{
					WriteText(archive, text);
					return;
				}
				*std::copy_n(text.begin(), text.Len(), entry.Text) = 0;
				entry.Name = name;
				entry.Count = text.Len() + 1;
			}
			archive.Serialize(&entry.Count, int64(sizeof(entry.Count)) + entry.Count);
		}

	private:
		struct FEntry
		{
			FName Name;
			/** Number of characters including the terminating zero. 0 if the entry is empty. */
			int32 Count = 0;
			uint8 Text[FRecentNames::MaxLength + 1];
		};
		FEntry Entries[512];
	};

	/**
	 * Serializes a type that consists of floating-point numbers. Archives older than LargeWorldCoordinates contain floats instead of
	 * doubles.
	 */
	template <typename T>
	FArchive& SerializeReals(FArchive& archive, T& value)
	{
		using FReal = typename T::FReal;
		constexpr int32 count = sizeof(T) / sizeof(FReal);
		if (std::is_same_v<FReal, float> || archive.UEVer().ObjectVersion >= FPackageFileVersion::LargeWorldCoordinates)
		{
			archive.SerializeNumbers(&value, count, sizeof(FReal));
			return archive;
		}
		float narrow[count];
		FReal* const reals = reinterpret_cast<FReal*>(&value);
		std::copy_n(reals, count, narrow);
		archive.SerializeNumbers(narrow, count, sizeof(float));
		if (archive.IsLoading())
		{
			std::copy_n(narrow, count, reals);
		}
		return archive;
	}
}

FArchive& operator<<(FArchive& archive, FString& value)
{
	if (!archive.IsLoading())
	{
		WriteText(archive, value);
		return archive;
	}

	TArray<TCHAR>& characters = value.GetCharArray();
	characters.Reset();
	int32 storedCount = 0;
	archive << storedCount;
	const int32 length = ReadText(archive, storedCount,
		[&](int32 count)
		{
			const int32 start = characters.AddUninitialized(count);
			return characters.GetData() + start;
		});
	if (length > 0)
	{
		characters[length] = 0;
	}
	else
	{
		value.Reset();
	}
	return archive;
}

FArchive& FArchive::operator<<(FName& value)
{
	if (!IsLoading())
	{
		static thread_local FRecentTexts recent;
		recent.Write(*this, value);
		return *this;
	}
	int32 count = 0;
	*this << count;
	if (count > 1 && count <= FRecentNames::MaxLength + 1)
	{
		static thread_local FRecentNames recent;
		uint8 bytes[FRecentNames::MaxLength + 1];
		Serialize(bytes, count);
		value = IsError() ? FName() : recent.Get(bytes, count - 1);
		return *this;
	}
	TStringBuilder<ChunkLength> text;
	const int32 length = ReadText(*this, count, [&](int32 step) { return text.Extend(step); });
	value = length > 0 ? FName(text.ToView().Left(length)) : FName();
	return *this;
}

// clang-format off
FArchive& operator<<(FArchive& archive, FVector& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FVector2D& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FVector4& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FRotator& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FQuat& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FPlane& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FMatrix& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FTransform& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FBoxSphereBounds& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FBox& value) { return archive << value.Min << value.Max << value.IsValid; }

FArchive& operator<<(FArchive& archive, FVector3f& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FVector2f& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FRotator3f& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FQuat4f& value) { return SerializeReals(archive, value); }
FArchive& operator<<(FArchive& archive, FTransform3f& value) { return SerializeReals(archive, value); }

FArchive& operator<<(FArchive& archive, FIntVector& value) { return archive << value.X << value.Y << value.Z; }
FArchive& operator<<(FArchive& archive, FIntPoint& value) { return archive << value.X << value.Y; }
FArchive& operator<<(FArchive& archive, FColor& value) { return archive << value.B << value.G << value.R << value.A; }
FArchive& operator<<(FArchive& archive, FLinearColor& value) { return archive << value.R << value.G << value.B << value.A; }
FArchive& operator<<(FArchive& archive, FGuid& value) { return archive << value.A << value.B << value.C << value.D; }
// clang-format on

FArchive& operator<<(FArchive& archive, FDateTime& value)
{
	int64 ticks = value.GetTicks();
	archive << ticks;
	if (archive.IsLoading())
	{
		value = FDateTime(ticks);
	}
	return archive;
}

FArchive& operator<<(FArchive& archive, FTimespan& value)
{
	int64 ticks = value.GetTicks();
	archive << ticks;
	if (archive.IsLoading())
	{
		value = FTimespan(ticks);
	}
	return archive;
}

FArchive& operator<<(FArchive& archive, FFrameTime& value)
{
	int32 frame = value.GetFrame().Value;
	float subFrame = value.GetSubFrame();
	archive << frame << subFrame;
	if (archive.IsLoading())
	{
		value = FFrameTime(frame, subFrame);
	}
	return archive;
}
