#include "Misc/ConfigCacheIni.h"
#include "Misc/Parse.h"
#include "UObject/NameTypes.h"

const FString* FConfigSection::Find(FStringView key) const
{
	for (int32 i = Entries.Num() - 1; i >= 0; --i)
	{
		if (Entries[i].Key == key)
		{
			return &Entries[i].Value;
		}
	}
	return nullptr;
}

void FConfigSection::FindAll(FStringView key, TArray<FString>& outValues) const
{
	for (const FEntry& entry : Entries)
	{
		if (entry.Key == key)
		{
			outValues.Add(entry.Value);
		}
	}
}

void FConfigSection::Set(FStringView key, FStringView value)
{
	const int32 first = Entries.IndexOfByPredicate([&](const FEntry& entry) { return entry.Key == key; });
	if (first == INDEX_NONE)
	{
		Add(key, value);
		return;
	}
	Entries[first].Value = FString(value);
	for (int32 i = Entries.Num() - 1; i > first; --i)
	{
		if (Entries[i].Key == key)
		{
			Entries.RemoveAt(i);
		}
	}
}

void FConfigSection::Add(FStringView key, FStringView value)
{
	Entries.Add({FString(key), FString(value)});
}

void FConfigSection::AddUnique(FStringView key, FStringView value)
{
	if (!Entries.ContainsByPredicate([&](const FEntry& entry) { return entry.Key == key && entry.Value.Equals(value); }))
	{
		Add(key, value);
	}
}

bool FConfigSection::Remove(FStringView key)
{
	return Entries.RemoveAll([&](const FEntry& entry) { return entry.Key == key; }) > 0;
}

bool FConfigSection::RemoveValue(FStringView key, FStringView value)
{
	return Entries.RemoveAll([&](const FEntry& entry) { return entry.Key == key && entry.Value.Equals(value); }) > 0;
}

/** Returns the value without its quotes, if it has any. */
static FString ReadValue(const FString& text)
{
	FString value;
	int32 length = 0;
	return FParse::QuotedString(*text, value, &length) && length == text.Len() ? value : text;
}

static FString WriteValue(const FString& value)
{
	bool isPlain = !value.StartsWith(TEXT("\"")) && value.TrimStartAndEnd().Len() == value.Len();
	for (const TCHAR c : value)
	{
		isPlain &= c >= 32;
	}
	return isPlain ? value : TEXT("\"") + value.ReplaceCharWithEscapedChar() + TEXT("\"");
}

/** Returns true if both arrays contain the same texts. Case-sensitive, unlike the operator ==. */
static bool HaveSameText(const TArray<FString>& a, const TArray<FString>& b)
{
	bool isSame = a.Num() == b.Num();
	for (int32 i = 0; isSame && i < a.Num(); ++i)
	{
		isSame = a[i].Equals(b[i]);
	}
	return isSame;
}

void FConfigFile::Combine(FStringView text, TArray<FString>* mistakes)
{
	TArray<FString> lines;
	FString(text).ParseIntoArray(lines, TEXT("\n"), false);
	FConfigSection* section = nullptr;
	for (int32 number = 1; number <= lines.Num(); ++number)
	{
		const auto tell = [&](const TCHAR* what)
		{
			if (mistakes)
			{
				mistakes->Add(FString::Printf(TEXT("%d: %s"), number, what));
			}
		};
		FString& line = lines[number - 1];
		line.TrimStartAndEndInline();
		if (line.IsEmpty() || line.StartsWith(TEXT(";")))
		{
			continue;
		}
		FString key;
		FString value;
		const bool hasValue = line.Split(TEXT("="), &key, &value);
		if (line.StartsWith(TEXT("[")) && (line.EndsWith(TEXT("]")) || !hasValue))
		{
			if (!line.RemoveFromEnd(TEXT("]")))
			{
				tell(TEXT("the closing bracket of the section is missing"));
			}
			section = &FindOrAddSection(line.Mid(1));
			continue;
		}
		if (!section || !hasValue)
		{
			tell(section ? TEXT("\"Key=Value\" or \"[Section]\" is expected") : TEXT("the line does not belong to a section"));
			continue;
		}
		value = ReadValue(value.TrimStart());
		const TCHAR command = line[0];
		const bool hasCommand = FCString::Strchr(TEXT("+-.!"), command) != nullptr;
		key = key.Mid(hasCommand ? 1 : 0).TrimStartAndEnd();
		if (key.IsEmpty() || FCString::Strchr(TEXT("+-.!;["), key[0]))
		{
			// Such a key could be read as an operator, a comment or a section when the file is loaded again.
			tell(TEXT("a key has to begin with a letter"));
			continue;
		}
		switch (command)
		{
		case TEXT('+'):
			section->AddUnique(key, value);
			break;
		case TEXT('.'):
			section->Add(key, value);
			break;
		case TEXT('-'):
			section->RemoveValue(key, value);
			break;
		case TEXT('!'):
			section->Remove(key);
			break;
		default:
			section->Set(key, value);
		}
	}
}

/** Returns the configuration lines that change `base` into `section`. */
static FString GetDifference(const FConfigSection& section, const FConfigSection& base)
{
	struct FKey
	{
		bool IsChanged = false;
		bool HasLine = false;
	};
	FString lines;
	TMap<FString, FKey> keys;
	for (const FConfigSection::FEntry& entry : section.GetEntries())
	{
		FKey* key = keys.Find(entry.Key);
		if (!key)
		{
			TArray<FString> values;
			TArray<FString> baseValues;
			section.FindAll(entry.Key, values);
			base.FindAll(entry.Key, baseValues);
			key = &keys.Add(entry.Key, {.IsChanged = !HaveSameText(values, baseValues)});
		}
		if (key->IsChanged)
		{
			// The first line for a key replaces the values from earlier configuration files. Further lines begin with "." and add values.
			lines += Exchange(key->HasLine, true) ? TEXT(".") : TEXT("");
			lines += entry.Key + TEXT("=") + WriteValue(entry.Value) + TEXT("\n");
		}
	}
	for (const FConfigSection::FEntry& entry : base.GetEntries())
	{
		if (!keys.Contains(entry.Key))
		{
			lines += TEXT("!") + entry.Key + TEXT("=ClearArray\n");
			keys.Add(entry.Key, {});
		}
	}
	return lines;
}

FString FConfigFile::DifferenceFrom(const FConfigFile& base) const
{
	TArray<FString> names;
	GetSectionNames(names);
	for (const auto& [name, section] : base.Sections)
	{
		names.AddUnique(name);
	}

	const FConfigSection empty;
	FString text;
	for (const FString& name : names)
	{
		const FConfigSection* const section = FindSection(name);
		const FConfigSection* const baseSection = base.FindSection(name);
		const FString lines = GetDifference(section ? *section : empty, baseSection ? *baseSection : empty);
		if (!lines.IsEmpty())
		{
			text += (text.IsEmpty() ? TEXT("[") : TEXT("\n[")) + name + TEXT("]\n") + lines;
		}
	}
	return text;
}

const FConfigSection* FConfigFile::FindSection(FStringView name) const
{
	return Sections.Find(FString(name));
}

FConfigSection& FConfigFile::FindOrAddSection(FStringView name)
{
	return Sections.FindOrAdd(FString(name));
}

bool FConfigFile::RemoveSection(FStringView name)
{
	return Sections.Remove(FString(name)) > 0;
}

void FConfigFile::GetSectionNames(TArray<FString>& out) const
{
	for (const auto& [name, section] : Sections)
	{
		out.Add(name);
	}
}
