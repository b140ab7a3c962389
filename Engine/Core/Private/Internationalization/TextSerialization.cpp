#include "Internationalization/TextData.h"
#include "Serialization/Archive.h"

// Format of a text: one byte for the type of its source, followed by the data of the source. The arguments of a pattern are texts in the
// same format.

namespace
{
	/** Maximum depth of nested texts. Deeper nesting occurs only in damaged or malicious data. */
	constexpr int32 MaxDepth = 16;
	thread_local int32 Depth = 0;
	/** Limited, because for each placeholder all arguments are searched. */
	constexpr int32 MaxArguments = 256;

	FTextData* MakeData(ETextSource source)
	{
		switch (source)
		{
		case ETextSource::String:
		case ETextSource::Invariant:
			return new FTextString(source);
		case ETextSource::Literal:
			return new FTextLiteral;
		case ETextSource::TableEntry:
			return new FTextTableEntry;
		case ETextSource::Pattern:
			return new FTextPattern;
		case ETextSource::Integer:
		case ETextSource::Real:
			return new FTextNumber(source);
		default:
			return nullptr;
		}
	}
}

void FText::SerializeText(FArchive& archive, FText& text)
{
	const TGuardValue<int32> guard(Depth, Depth + 1);
	if (archive.IsSaving() && Depth == MaxDepth && text.Data && text.Data->GetSource() == ETextSource::Pattern)
	{
		// Stores only the displayed string, because the text is nested too deeply.
		FText words = FromString(text.ToString());
		return SerializeText(archive, words);
	}
	ETextSource source = text.Data ? text.Data->GetSource() : ETextSource::Empty;
	archive << source;
	if (archive.IsLoading())
	{
		text = FText(MakeData(source));
		if (Depth > MaxDepth || (!text.Data && source != ETextSource::Empty))
		{
			archive.SetError();
		}
	}
	if (text.Data && !archive.IsError())
	{
		text.Data->Serialize(archive);
	}
	if (archive.IsLoading() && archive.IsError())
	{
		text = FText();
	}
}

void FTextString::Serialize(FArchive& archive)
{
	archive << Words;
}

void FTextLiteral::Serialize(FArchive& archive)
{
	archive << Namespace << Key << Words;
}

void FTextTableEntry::Serialize(FArchive& archive)
{
	// The name has the format of a string. Archives limit how many FNames a client can create.
	archive << TableId << Key;
}

void FTextPattern::Serialize(FArchive& archive)
{
	FText::SerializeText(archive, Pattern);
	const int64 count = archive.SerializeCount(Arguments.Num(), false, 5, sizeof(FArgument));
	if (archive.IsLoading() && count > MaxArguments)
	{
		return archive.SetError();
	}
	for (int64 index = 0; index < count && !archive.IsError(); ++index)
	{
		FArgument& argument = archive.IsLoading() ? Arguments.AddDefaulted_GetRef() : Arguments[int32(index)];
		archive << argument.Name;
		FText::SerializeText(archive, argument.Value);
	}
}

void FTextNumber::Serialize(FArchive& archive)
{
	if (Source == ETextSource::Integer)
	{
		archive << Whole;
	}
	else
	{
		archive << Real;
	}
}
