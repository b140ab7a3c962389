#include "Content/ContentCatalog.h"
#include "Algo/Sort.h"
#include "Algo/StableSort.h"
#include "Content/ContentNames.h"
#include "HAL/FileManager.h"
#include "Misc/Crc.h"
#include "Misc/FileHelper.h"
#include "Misc/PackageName.h"
#include "Misc/Suggestion.h"
#include "UObject/Package.h"

const TCHAR* const FContentDeclaration::ReservedWords[8] = {TEXT("parent"), TEXT("type"), TEXT("abstract"), TEXT("interfaces"),
	TEXT("components"), TEXT("events"), TEXT("tags"), TEXT("versions")};

FContentCatalog& FContentCatalog::Get()
{
	static FContentCatalog* const catalog = new FContentCatalog;
	return *catalog;
}

int32 FContentCatalog::FindPlace(FName packageName) const
{
	int32 first = 0;
	int32 last = Declarations.Num();
	while (first < last)
	{
		const int32 middle = (first + last) / 2;
		if (Declarations[middle]->PackageName.LexicalLess(packageName))
		{
			first = middle + 1;
		}
		else
		{
			last = middle;
		}
	}
	return first;
}

const FContentDeclaration* FContentCatalog::Find(FName packageName)
{
	ScanOnce();
	const int32 place = FindPlace(packageName);
	return place < Declarations.Num() && Declarations[place]->PackageName == packageName ? Declarations[place].Get() : nullptr;
}

void FContentCatalog::FindByAssetName(FName assetName, TArray<const FContentDeclaration*>& out)
{
	ScanOnce();
	ByAssetName.MultiFind(assetName, out, true);
}

const TArray<TUniquePtr<FContentDeclaration>>& FContentCatalog::GetAll()
{
	ScanOnce();
	return Declarations;
}

uint32 FContentCatalog::GetChecksum()
{
	ScanOnce();
	return Checksum;
}

const FContentDeclaration* FContentCatalog::Add(TUniquePtr<FContentDeclaration> declaration)
{
	ScanOnce();
	Remove(declaration->PackageName);
	const int32 place = FindPlace(declaration->PackageName);
	ByAssetName.Add(declaration->AssetName, declaration.Get());
	Declarations.Insert(MoveTemp(declaration), place);
	OnAdded.Broadcast(*Declarations[place]);
	return Declarations[place].Get();
}

void FContentCatalog::Remove(FName packageName)
{
	const int32 place = FindPlace(packageName);
	if (place < Declarations.Num() && Declarations[place]->PackageName == packageName)
	{
		const TUniquePtr<FContentDeclaration> removed = MoveTemp(Declarations[place]);
		Declarations.RemoveAt(place);
		ByAssetName.RemoveSingle(removed->AssetName, removed.Get());
		OnRemoved.Broadcast(*removed);
	}
}

void FContentCatalog::Rescan()
{
	Declarations.RemoveAll([](const TUniquePtr<FContentDeclaration>& declaration) { return declaration->bFromFile; });
	bScanned = false;
	Checksum = 0;
	ByAssetName.Reset();
}

/** Adds the name and values of an entry to a checksum. Comments and spaces in the file do not change it. */
static uint32 AddToChecksum(uint32 checksum, const FContentValue& value)
{
	const int32 shape[] = {int32(value.GetKind()), value.GetElements().Num()};
	checksum = FCrc::MemCrc32(shape, sizeof(shape), checksum);
	for (const FString* const text : {&value.GetKey(), &value.GetText()})
	{
		// Includes the null character, which separates the texts.
		checksum = FCrc::MemCrc32(**text, (text->Len() + 1) * int64(sizeof(TCHAR)), checksum);
	}
	for (const FContentValue& element : value.GetElements())
	{
		checksum = AddToChecksum(checksum, element);
	}
	return checksum;
}

void FContentCatalog::ScanOnce()
{
	if (bScanned)
	{
		return;
	}
	bScanned = true;

	TArray<FString> roots;
	FPackageName::QueryRootContentPaths(roots, true);
	TArray<FString> files;
	for (const FString& root : roots)
	{
		FString folder;
		if (FPackageName::TryConvertLongPackageNameToFilename(root, folder))
		{
			IFileManager::Get().IterateDirectoryRecursively(*folder,
				[&files](const TCHAR* path, bool isDirectory)
				{
					if (!isDirectory && FStringView(path).EndsWith(TEXT(".json")))
					{
						files.Add(path);
					}
					return true;
				});
		}
	}
	// Sorts the files by name. If two files declare the same package, the first one is used.
	Algo::Sort(files, [](const FString& a, const FString& b) { return a.Compare(b, ESearchCase::CaseSensitive) < 0; });
	for (const FString& file : files)
	{
		ScanFile(file);
	}
	Algo::StableSort(Declarations, [](const auto& a, const auto& b) { return a->PackageName.LexicalLess(b->PackageName); });
	for (int32 index = Declarations.Num() - 1; index > 0; --index)
	{
		const FContentDeclaration& declaration = *Declarations[index];
		if (declaration.PackageName == Declarations[index - 1]->PackageName)
		{
			FContentErrors(declaration.Source)
				.Add(declaration.Body, FString::Printf(TEXT("%s is also defined in %s. That definition is used"),
										   *declaration.PackageName.ToString(), *Declarations[index - 1]->Source));
			Declarations.RemoveAt(index);
		}
	}
	for (const TUniquePtr<FContentDeclaration>& declaration : Declarations)
	{
		ByAssetName.Add(declaration->AssetName, declaration.Get());
		if (declaration->bFromFile)
		{
			// In lower case, because the case of names can differ between processes.
			const FString name = declaration->PackageName.ToString().ToLower();
			Checksum += AddToChecksum(FCrc::MemCrc32(*name, name.Len() * int64(sizeof(TCHAR))), declaration->Body);
		}
	}
}

void FContentCatalog::ScanFile(const FString& path)
{
	FString packageName;
	TArray<uint8> text;
	FContentErrors errors(path);
	if (!FPackageName::TryConvertFilenameToLongPackageName(path, packageName) || !FFileHelper::LoadFileToArray(text, *path))
	{
		errors.Add(0, TEXT("cannot be read"));
		return;
	}
	const FString folder = FPackageName::GetLongPackagePath(packageName);
	const FContentValue root = FContentValue::Parse(text, errors);
	if (errors.IsEmpty() && !root.IsObject())
	{
		errors.Add(root, TEXT("names with their declarations are expected: { \"Name\": { ... } }"));
	}
	for (const FContentValue& body : root.GetElements())
	{
		if (!body.IsObject() || (body.Find(TEXT("parent")) != nullptr) == (body.Find(TEXT("type")) != nullptr))
		{
			errors.Add(body, FString::Printf(TEXT("%s: either \"parent\" or \"type\" is missing"), *body.GetKey()));
			continue;
		}
		TUniquePtr<FContentDeclaration> declaration = MakeUnique<FContentDeclaration>();
		declaration->PackageName = FName(*(folder / body.GetKey()));
		declaration->AssetName = FName(*body.GetKey());
		declaration->Source = path;
		declaration->bFromFile = true;
		declaration->Body = body;
		Declarations.Add(MoveTemp(declaration));
	}
}

UClass* FContentNames::FindNativeClass(FName name)
{
	static TMap<FName, UClass*> known;
	if (UClass* const* const found = known.Find(name))
	{
		return *found;
	}
	// Searches all classes again, because further libraries may have been loaded since the last search.
	TArray<UClass*> classes;
	GetDerivedClasses(UObject::StaticClass(), classes);
	for (UClass* const type : classes)
	{
		if (type->IsNative())
		{
			known.Add(type->GetFName(), type);
		}
	}
	known.Add(UObject::StaticClass()->GetFName(), UObject::StaticClass());
	return known.FindRef(name);
}

FSoftObjectPath FContentNames::Resolve(const FString& text, bool wantsClass, FString& problem)
{
	const FSoftObjectPath path(text);
	const FString packageName = path.GetLongPackageName();
	FString name = path.GetAssetName();
	if (packageName.StartsWith(TEXT("/")))
	{
		if (path.IsSubobject() || packageName.StartsWith(TEXT("/Script/")))
		{
			return path;
		}
		// If the path names only a package, as in "/Game/Parts/Plate", it refers to the asset with the same name.
		name = name.IsEmpty() ? FPackageName::GetShortName(packageName) : name;
		if (wantsClass && !name.EndsWith(TEXT("_C"), ESearchCase::CaseSensitive))
		{
			name += TEXT("_C");
		}
		return FTopLevelAssetPath(path.GetLongPackageFName(), FName(*name));
	}

	TArray<const FContentDeclaration*> found;
	const auto find = [&found, wantsClass](const FString& assetName)
	{
		FContentCatalog::Get().FindByAssetName(FName(*assetName, FNAME_Find), found);
		found.RemoveAll([wantsClass](const FContentDeclaration* declaration) { return declaration->IsClass() != wantsClass; });
		return !found.IsEmpty();
	};
	name = text;
	if (!find(name) && wantsClass && name.RemoveFromEnd(TEXT("_C"), ESearchCase::CaseSensitive))
	{
		find(name);
	}
	if (found.Num() == 1)
	{
		return FTopLevelAssetPath(found[0]->PackageName, wantsClass ? found[0]->GetClassName() : found[0]->AssetName);
	}
	const UClass* const native = found.IsEmpty() && wantsClass ? FindNativeClass(FName(*text, FNAME_Find)) : nullptr;
	if (native)
	{
		return native->GetClassPathName();
	}
	problem = found.IsEmpty() ? ExplainMissing(text, wantsClass)
							  : FString::Printf(TEXT("\"%s\" could be %s or %s. Write the whole path"), *text,
									*found[0]->PackageName.ToString(), *found[1]->PackageName.ToString());
	return FSoftObjectPath();
}

FString FContentNames::ExplainMissing(const FString& text, bool wantsClass)
{
	FString name = FSoftObjectPath(text).GetAssetName();
	name = name.IsEmpty() ? FPackageName::GetShortName(text) : name;
	TArray<const FContentDeclaration*> found;
	FContentCatalog::Get().FindByAssetName(FName(*name, FNAME_Find), found);
	if (found.IsEmpty() && name.RemoveFromEnd(TEXT("_C"), ESearchCase::CaseSensitive))
	{
		FContentCatalog::Get().FindByAssetName(FName(*name, FNAME_Find), found);
	}
	if (!found.IsEmpty() && found[0]->IsClass() == wantsClass)
	{
		return FString::Printf(TEXT("there is no %s, did you mean %s?"), *text, *found[0]->PackageName.ToString());
	}
	if (!found.IsEmpty() || (!wantsClass && FindNativeClass(FName(*name, FNAME_Find))))
	{
		return FString::Printf(wantsClass ? TEXT("\"%s\" is an asset, but a class is expected")
										  : TEXT("\"%s\" is a class, but an asset is expected"),
			*text);
	}

	TArray<FString> names;
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		if (declaration->IsClass() == wantsClass)
		{
			names.Add(declaration->AssetName.ToString());
		}
	}
	if (wantsClass)
	{
		TArray<UClass*> classes;
		GetDerivedClasses(UObject::StaticClass(), classes);
		for (const UClass* const type : classes)
		{
			if (type->IsNative())
			{
				names.Add(type->GetName());
			}
		}
	}
	return FString::Printf(TEXT("there is no \"%s\"%s"), *text, *SuggestName(name, names));
}
