#include "UObject/CoreRedirects.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/Parse.h"
#include "Misc/ScopeRWLock.h"
#include "UObject/SoftObjectPath.h"

namespace
{
	struct FTable
	{
		struct FEntry
		{
			FCoreRedirect Redirect;
			FString Source;
		};

		FRWLock Lock;
		TArray<FEntry> Entries;

		FTable()
		{
			const TPair<const TCHAR*, ECoreRedirectFlags> kinds[] = {
				{TEXT("ObjectRedirects"), ECoreRedirectFlags::Type_Object},
				{TEXT("ClassRedirects"), ECoreRedirectFlags::Type_Class},
				{TEXT("StructRedirects"), ECoreRedirectFlags::Type_Struct},
				{TEXT("PackageRedirects"), ECoreRedirectFlags::Type_Package},
			};
			for (const auto& [key, type] : kinds)
			{
				TArray<FString> lines;
				GConfig->GetArray(TEXT("CoreRedirects"), key, lines, GEngineIni);
				for (const FString& line : lines)
				{
					FString oldName;
					FString newName;
					bool removed = false;
					FParse::Value(*line, TEXT("OldName="), oldName);
					FParse::Value(*line, TEXT("NewName="), newName);
					FParse::Bool(*line, TEXT("Removed="), removed);
					const ECoreRedirectFlags flags = removed ? type | ECoreRedirectFlags::Category_Removed : type;
					Entries.Add({{flags, FCoreRedirectObjectName(oldName), FCoreRedirectObjectName(newName)}, FString()});
				}
			}
		}

		/** Returns the first redirect for a name. A redirect for a package is also used for all objects inside it. */
		const FCoreRedirect* Find(const FCoreRedirectObjectName& name, ECoreRedirectFlags type, bool isRemoved) const
		{
			const auto fits = [](FName wanted, FName given) { return wanted.IsNone() || wanted == given; };
			for (const FEntry& entry : Entries)
			{
				const FCoreRedirect& redirect = entry.Redirect;
				const FCoreRedirectObjectName& old = redirect.OldName;
				if (EnumHasAnyFlags(redirect.Flags, type | ECoreRedirectFlags::Type_Package) &&
					EnumHasAnyFlags(redirect.Flags, ECoreRedirectFlags::Category_Removed) == isRemoved &&
					fits(old.ObjectName, name.ObjectName) && fits(old.OuterName, name.OuterName) &&
					fits(old.PackageName, name.PackageName))
				{
					return &redirect;
				}
			}
			return nullptr;
		}
	};

	FTable& GetTable()
	{
		static FTable* const table = new FTable;
		return *table;
	}
}

FCoreRedirectObjectName::FCoreRedirectObjectName(const FString& path)
{
	const FSoftObjectPath parts(path);
	PackageName = parts.GetLongPackageFName();
	ObjectName = parts.GetAssetPath().GetAssetName();
	if (parts.IsSubobject())
	{
		OuterName = ObjectName;
		ObjectName = FName(*parts.GetSubPathString());
	}
	else if (!path.StartsWith(TEXT("/")) && ObjectName.IsNone())
	{
		// The path is only the name of an object, which FSoftObjectPath has read as the name of a package.
		Swap(ObjectName, PackageName);
	}
}

FString FCoreRedirectObjectName::ToString() const
{
	FString text = PackageName.IsNone() ? FString() : PackageName.ToString();
	const auto add = [&text](FName name, TCHAR separator)
	{
		if (!name.IsNone())
		{
			if (!text.IsEmpty())
			{
				text.AppendChar(separator);
			}
			name.AppendString(text);
		}
	};
	add(OuterName, u'.');
	add(ObjectName, OuterName.IsNone() ? u'.' : u':');
	return text;
}

bool FCoreRedirects::IsKnownMissing(const FCoreRedirectObjectName& name, ECoreRedirectFlags type)
{
	FTable& table = GetTable();
	const FReadScopeLock lock(table.Lock);
	return table.Find(name, type, true) != nullptr;
}

FCoreRedirectObjectName FCoreRedirects::GetRedirectedName(ECoreRedirectFlags type, const FCoreRedirectObjectName& name)
{
	FTable& table = GetTable();
	const FReadScopeLock lock(table.Lock);
	const FCoreRedirect* const redirect = table.Find(name, type, false);
	if (!redirect)
	{
		return name;
	}
	const auto choose = [](FName replacement, FName old) { return replacement.IsNone() ? old : replacement; };
	const FCoreRedirectObjectName& replacement = redirect->NewName;
	return {choose(replacement.ObjectName, name.ObjectName), choose(replacement.OuterName, name.OuterName),
		choose(replacement.PackageName, name.PackageName)};
}

void FCoreRedirects::AddRedirectList(const TArray<FCoreRedirect>& redirects, const FString& source)
{
	FTable& table = GetTable();
	const FWriteScopeLock lock(table.Lock);
	for (const FCoreRedirect& redirect : redirects)
	{
		table.Entries.Add({redirect, source});
	}
}

void FCoreRedirects::RemoveRedirectList(const FString& source)
{
	FTable& table = GetTable();
	const FWriteScopeLock lock(table.Lock);
	table.Entries.RemoveAll([&source](const FTable::FEntry& entry) { return entry.Source == source; });
}
