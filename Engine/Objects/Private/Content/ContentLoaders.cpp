#include "Content/ContentLoaders.h"

#include "Content/ContentLoader.h"
#include "Content/ContentNames.h"
#include "Misc/Suggestion.h"
#include "Templates/Casts.h"

// Functions that asset loaders can use

UClass* FindContentClass(const FContentValue& name, FContentErrors& errors)
{
	FString problem;
	const FSoftObjectPath path = FContentNames::Resolve(name.GetText(), true, problem);
	UClass* const type = Cast<UClass>(FContentLoader::LoadReference(path));
	if (!type)
	{
		errors.Add(name, problem.IsEmpty() ? FContentLoader::ExplainMissing(path, true) : problem);
	}
	return type;
}

UObject* FindContentAsset(const FContentValue& name, const UClass* type, FContentErrors& errors)
{
	FString problem;
	const FSoftObjectPath path = FContentNames::Resolve(name.GetText(), false, problem);
	UObject* const asset = FContentLoader::LoadReference(path);
	if (!asset)
	{
		errors.Add(name, problem.IsEmpty() ? FContentLoader::ExplainMissing(path, false) : problem);
		return nullptr;
	}
	if (!asset->IsA(type))
	{
		errors.Add(name, FString::Printf(TEXT("%s is not a %s"), *path.ToString(), *type->GetName()));
		return nullptr;
	}
	return asset;
}

void CheckContentWords(const FContentValue& value, std::initializer_list<const TCHAR*> words, FContentErrors& errors)
{
	TArray<FString> known;
	for (const TCHAR* const word : words)
	{
		known.Add(word);
	}
	for (const FContentValue& member : value.GetElements())
	{
		const FString& key = member.GetKey();
		if (value.IsObject() && !known.ContainsByPredicate([&key](const FString& word) { return word.Equals(key); }))
		{
			errors.Add(member, FString::Printf(TEXT("\"%s\" is unknown here%s"), *key, *SuggestName(key, known)));
		}
	}
}

// Registration of asset loaders

namespace
{
	struct FKnownLoader
	{
		FAssetLoader Load = nullptr;
		FString ClassPath;
	};

	TMap<FName, FKnownLoader>& GetKnownLoaders()
	{
		static TMap<FName, FKnownLoader>* const loaders = new TMap<FName, FKnownLoader>;
		return *loaders;
	}
}

FAssetLoaderRegistration::FAssetLoaderRegistration(const TCHAR* type, FAssetLoader loader, const TCHAR* classPath)
{
	GetKnownLoaders().Add(type, {loader, classPath ? FString(classPath) : FString()});
}

FString FindAssetLoaderClass(const FString& type)
{
	return GetKnownLoaders().FindRef(FName(*type, FNAME_Find)).ClassPath;
}

FAssetLoader FindAssetLoader(const FString& type)
{
	return GetKnownLoaders().FindRef(FName(*type, FNAME_Find)).Load;
}
