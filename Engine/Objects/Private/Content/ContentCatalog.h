#pragma once

#include "Containers/Map.h"
#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "Delegates/Delegate.h"
#include "Serialization/CustomVersion.h"
#include "Templates/UniquePtr.h"
#include "UObject/Class.h"

/** What a content file or a test says about one class or asset. */
struct FContentDeclaration
{
	/** "/Game/Parts/Desc_IronPlate" */
	FName PackageName;
	/** "Desc_IronPlate" */
	FName AssetName;
	/** The file, for messages. */
	FString Source;
	bool bFromFile = false;

	/** Everything that a file can say. */
	FContentValue Body;

	// What only C++ can say.
	using FSetter = TFunction<void(UObject*)>;
	struct FFunction
	{
		FName Name;
		FTypedScriptBody Body;
		const UStruct* Parameters;
	};
	TArray<FSetter> Defaults;
	TArray<FFunction> Functions;
	TMap<FString, FSetter> ComponentValues;
	FCustomVersionArray StoredVersions;

	/** A class, and not an object of one. */
	bool IsClass() const { return Body.Find(TEXT("parent")) != nullptr; }
	FName GetClassName() const { return FName(*(AssetName.ToString() + TEXT("_C"))); }

	/** Words of the format that stand beside the names of members. */
	static const TCHAR* const ReservedWords[8];
};

/**
 * All content that can be loaded, in the order of package names.
 *
 * The files below the content folders are read on first use; nothing is loaded for that. Game thread.
 */
class FContentCatalog
{
public:
	static FContentCatalog& Get();

	const FContentDeclaration* Find(FName packageName);
	/** The declarations of that name in all folders. */
	void FindByAssetName(FName assetName, TArray<const FContentDeclaration*>& out);
	const TArray<TUniquePtr<FContentDeclaration>>& GetAll();

	/** Replaces what another declaration of that package says. */
	const FContentDeclaration* Add(TUniquePtr<FContentDeclaration> declaration);
	void Remove(FName packageName);

	/** Told on the game thread; not during the first reading of the files. */
	TMulticastDelegate<void(const FContentDeclaration&)> OnAdded;
	TMulticastDelegate<void(const FContentDeclaration&)> OnRemoved;

	/** Forgets the files and reads them anew when next asked: after a root was mounted. */
	void Rescan();

private:
	void ScanOnce();
	void ScanFile(const FString& path);
	int32 FindPlace(FName packageName) const;

	TArray<TUniquePtr<FContentDeclaration>> Declarations;
	TMultiMap<FName, const FContentDeclaration*> ByAssetName;
	bool bScanned = false;
};
