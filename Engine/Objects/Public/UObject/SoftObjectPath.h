#pragma once

#include "UObject/TopLevelAssetPath.h"

/**
 * The path of an object that may not be loaded, or not exist: "/Game/Maps/W.W:PersistentLevel.Door".
 *
 * Kept and shown as it was set. Compared without case.
 */
struct ENGINE_API FSoftObjectPath
{
	FSoftObjectPath() = default;
	FSoftObjectPath(TYPE_OF_NULLPTR) {}
	explicit FSoftObjectPath(FStringView path) { SetPath(path); }
	explicit FSoftObjectPath(const FString& path) { SetPath(path); }
	FSoftObjectPath(const TCHAR* path) { SetPath(path); }
	FSoftObjectPath(const FTopLevelAssetPath& assetPath, FString subPath = FString())
		: AssetPath(assetPath), SubPathString(MoveTemp(subPath))
	{
	}
	FSoftObjectPath(const UObject* object);

	/** "None" and the empty text reset the path; "Class'/Game/A.A'" stands for what is in the quotes. Loads nothing. */
	void SetPath(FStringView path);
	void Reset() { *this = FSoftObjectPath(); }

	const FTopLevelAssetPath& GetAssetPath() const { return AssetPath; }
	FName GetLongPackageFName() const { return AssetPath.GetPackageName(); }
	FString GetLongPackageName() const;
	FString GetAssetName() const;
	/** What follows the ":", or nothing. */
	const FString& GetSubPathString() const { return SubPathString; }
	bool IsSubobject() const { return !SubPathString.IsEmpty(); }
	bool IsValid() const { return AssetPath.IsValid(); }
	bool IsNull() const { return AssetPath.IsNull(); }
	FString ToString() const;

	/** As configuration and other texts hold it. */
	void ExportTextItem(FString& out, uint32 portFlags) const;
	bool ImportTextItem(const TCHAR*& text, uint32 portFlags);

	/** Searches memory only. Any thread. */
	UObject* ResolveObject() const;
	/** Loads the package if need be; null when there is no such object. Game thread. */
	UObject* TryLoad() const;

	bool operator==(const FSoftObjectPath& other) const
	{
		return AssetPath == other.AssetPath && SubPathString == other.SubPathString;
	}
	friend bool operator<(const FSoftObjectPath& a, const FSoftObjectPath& b)
	{
		const int32 order = a.AssetPath.Compare(b.AssetPath);
		return order != 0 ? order < 0 : a.SubPathString < b.SubPathString;
	}
	friend uint32 GetTypeHash(const FSoftObjectPath& path)
	{
		return path.SubPathString.IsEmpty() ? GetTypeHash(path.AssetPath)
											: GetTypeHash(path.AssetPath) ^ GetTypeHash(path.SubPathString);
	}

private:
	FTopLevelAssetPath AssetPath;
	FString SubPathString;
};

/** The path of a class. */
struct ENGINE_API FSoftClassPath : FSoftObjectPath
{
	using FSoftObjectPath::FSoftObjectPath;
	explicit FSoftClassPath(const UClass* type);

	/** Null for anything that is no class. */
	UClass* ResolveClass() const;
	template <typename T>
	UClass* TryLoadClass() const
	{
		return TryLoadClass(T::StaticClass());
	}
	/** Null unless it is the base or derives from it. */
	UClass* TryLoadClass(const UClass* base) const;
};
