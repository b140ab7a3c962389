#include "UObject/ConfigCheck.h"

#include "Content/ContentCatalog.h"
#include "Content/ContentNames.h"
#include "Logging/LogMacros.h"
#include "Misc/Char.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/PackageName.h"
#include "Misc/Parse.h"
#include "Misc/Suggestion.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/StructLayout.h"

namespace
{
	/** Configuration keys that are valid without a reflected member. A null Key allows all keys in the section. */
	constexpr struct
	{
		const TCHAR* Section;
		const TCHAR* Key;
	} ReadByName[] = {
		{TEXT("Host"), TEXT("Modules")},
		{TEXT("Host"), TEXT("Start")},
		{TEXT("Host"), TEXT("Switches")},
		{TEXT("Host"), TEXT("MapOptions")},
		{TEXT("Host"), TEXT("PlayerCommands")},
		{TEXT("Host"), TEXT("ServerCommands")},
		{TEXT("HTTP"), TEXT("bAllowRequests")},
		{TEXT("Internationalization"), TEXT("Culture")},
		// Section in which ObjectConfig.cpp stores copies of invalid values.
		{TEXT("Unreadable"), nullptr},
		{TEXT("Core.Log"), nullptr},
		{TEXT("ConsoleVariables"), nullptr},
		{TEXT("CoreRedirects"), nullptr},
		{TEXT("/Script/Engine.Engine"), TEXT("GameEngine")},
		// Sections that this engine does not use. They cause no error, because players may still have them.
		{TEXT("/Script/OnlineSubsystemUtils.IpNetDriver"), nullptr},
		{TEXT("/Script/SocketSubsystemEOS.NetDriverEOSBase"), nullptr},
		{TEXT("/Script/SteamSockets.SteamSocketsNetDriver"), nullptr},
		{TEXT("/Script/WindowsTargetPlatform.WindowsTargetSettings"), nullptr},
		{TEXT("/Script/Engine.Engine"), TEXT("AssetManagerClassName")},
	};

	/** Finds the valid keys of a section. `takesAll` is set if all keys are valid. Returns false for invalid sections. */
	bool GetKnownKeys(const FString& section, const FString& file, TArray<FString>& keys, bool& takesAll)
	{
		bool isKnown = false;
		for (const auto& [knownSection, key] : ReadByName)
		{
			if (section == knownSection)
			{
				isKnown = true;
				takesAll |= !key;
				keys.Add(key ? key : TEXT(""));
			}
		}
		const UClass* const type = FindObject<UClass>(nullptr, *section);
		if (type && type->HasAnyClassFlags(CLASS_Config) && type->ClassConfigName == *file)
		{
			isKnown = true;
			for (const FProperty* const property : FStructLayout::Get(type).Configured)
			{
				keys.Add(property->GetAuthoredName());
			}
		}
		return isKnown;
	}

	FString SuggestSection(const FString& section, const FString& file)
	{
		TArray<FString> names;
		for (const auto& known : ReadByName)
		{
			names.Add(known.Section);
		}
		TArray<UClass*> classes;
		GetDerivedClasses(UObject::StaticClass(), classes);
		for (const UClass* const type : classes)
		{
			if (type->IsNative() && type->HasAnyClassFlags(CLASS_Config) && type->ClassConfigName == *file)
			{
				names.Add(type->GetPathName());
			}
		}
		return SuggestName(section, names);
	}

	/** Explains why there is no object at a path. Returns an empty string if there is an object. */
	FString FindProblem(const FString& path)
	{
		if (path.StartsWith(TEXT("/Script/")))
		{
			const bool exists = StaticFindObject(nullptr, nullptr, *path) != nullptr;
			return exists ? FString() : FContentNames::ExplainMissing(path, true);
		}
		const FSoftObjectPath reference(path);
		const FName name(*reference.GetAssetName(), FNAME_Find);
		const FContentDeclaration* const declaration = FContentCatalog::Get().Find(reference.GetLongPackageFName());
		const bool exists = declaration && (reference.GetAssetName().IsEmpty() || name == declaration->AssetName ||
											   (declaration->IsClass() && name == declaration->GetClassName()));
		return exists ? FString() : FContentNames::ExplainMissing(path, path.EndsWith(TEXT("_C"), ESearchCase::CaseSensitive));
	}

	/** Calls `visit` for every path that a value contains. Paths may be anywhere in the value, for example in a struct. */
	void ForEachPath(const FString& value, const TArray<FString>& roots, TFunctionRef<void(const FString&)> visit)
	{
		const auto isPart = [](TCHAR c) { return FChar::IsAlnum(c) || c == '/' || c == '_' || c == '.' || c == ':' || c == '-'; };
		for (int32 start = 0, end; start < value.Len(); start = end + 1)
		{
			for (end = start; end < value.Len() && isPart(value[end]); ++end)
			{
			}
			const FString word = value.Mid(start, end - start);
			if (roots.ContainsByPredicate([&word](const FString& root) { return word.StartsWith(root); }))
			{
				visit(word);
			}
		}
	}

	void CheckFile(const FString& file, const TArray<FString>& roots)
	{
		for (const FString& mistake : GConfig->GetMistakes(file))
		{
			UE_LOG(LogConfig, Error, TEXT("%s"), *mistake);
		}
		TArray<FString> sections;
		GConfig->GetSectionNames(file, sections);
		for (const FString& section : sections)
		{
			TArray<FString> keys;
			bool takesAll = false;
			if (!GetKnownKeys(section, file, keys, takesAll))
			{
				UE_LOG(LogConfig, Error, TEXT("%s: the section [%s] is not used%s"), *file, *section,
					*SuggestSection(section, file));
				continue;
			}
			TArray<FString> lines;
			GConfig->GetSection(*section, lines, file);
			for (const FString& line : lines)
			{
				FString key;
				FString value;
				line.Split(TEXT("="), &key, &value);
				int32 bracket;
				const FString name = key.FindChar('[', bracket) ? key.Left(bracket) : key;
				if (!takesAll && !keys.Contains(name))
				{
					UE_LOG(LogConfig, Error, TEXT("%s, [%s]: %s is not used%s"), *file, *section, *key, *SuggestName(name, keys));
				}
				if (section == TEXT("CoreRedirects"))
				{
					// Checks only the new name, because nothing has the old one any more.
					value.Empty();
					FParse::Value(*line, TEXT("NewName="), value);
				}
				ForEachPath(value, roots,
					[&](const FString& path)
					{
						const FString problem = FindProblem(path);
						UE_CLOG(!problem.IsEmpty(), LogConfig, Error, TEXT("%s, [%s], %s: %s"), *file, *section, *key, *problem);
					});
			}
		}
	}
}

void CheckConfiguration()
{
	TArray<FString> roots;
	FPackageName::QueryRootContentPaths(roots);
	roots.Add(TEXT("/Script/"));
	// The players' own settings are not checked, because they may have been written by another version of the game.
	for (const FString& file : {GEngineIni, GGameIni, GInputIni})
	{
		CheckFile(file, roots);
	}
}
