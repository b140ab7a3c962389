#pragma once

#include "Containers/Map.h"
#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "Delegates/Delegate.h"
#include "Serialization/CustomVersion.h"
#include "Templates/UniquePtr.h"
#include "UObject/Class.h"

/** Declaration of one class or asset by a content file or a test. */
struct FContentDeclaration
{
	/** For example "/Game/Parts/Desc_IronPlate". */
	FName PackageName;
	/** For example "Desc_IronPlate". */
	FName AssetName;
	/** File that contains the declaration. Mentioned in error messages. */
	FString Source;
	bool bFromFile = false;

	/** Declared members and their values, as in a content file. */
	FContentValue Body;

	// The following members are set only by C++ code, never from a content file.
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

	bool IsClass() const { return Body.Find(TEXT("parent")) != nullptr; }
	FName GetClassName() const { return FName(*(AssetName.ToString() + TEXT("_C"))); }

	/** Keys that are keywords of the content file format, not names of members. */
	static const TCHAR* const ReservedWords[8];
};

/** All content that can be loaded, sorted by package name. Reads the content folders on first use. Game thread only. */
class FContentCatalog
{
public:
	static FContentCatalog& Get();

	const FContentDeclaration* Find(FName packageName);
	/** Finds the declarations with this name in all folders. */
	void FindByAssetName(FName assetName, TArray<const FContentDeclaration*>& out);
	const TArray<TUniquePtr<FContentDeclaration>>& GetAll();
	/** Checksum of the paths and values of all entries in content files. Comments do not change it, nor does the project's folder. */
	uint32 GetChecksum();

	/** Replaces an earlier declaration of the same package. */
	const FContentDeclaration* Add(TUniquePtr<FContentDeclaration> declaration);
	void Remove(FName packageName);

	/** Called when a declaration was added or removed, except while the files are read for the first time. Game thread. */
	TMulticastDelegate<void(const FContentDeclaration&)> OnAdded;
	TMulticastDelegate<void(const FContentDeclaration&)> OnRemoved;

	/**
	 * Discards all declarations that were read from files. The next use reads the files again. Called after a content folder was mounted.
	 */
	void Rescan();

private:
	void ScanOnce();
	void ScanFile(const FString& path);
	int32 FindPlace(FName packageName) const;

	TArray<TUniquePtr<FContentDeclaration>> Declarations;
	TMultiMap<FName, const FContentDeclaration*> ByAssetName;
	uint32 Checksum = 0;
	bool bScanned = false;
};
