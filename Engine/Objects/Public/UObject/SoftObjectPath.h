#pragma once

#include "UObject/TopLevelAssetPath.h"

/**
 * Path of an object, for example "/Game/Maps/W.W:PersistentLevel.Door". The object need not be loaded, and need not exist.
 *
 * The path keeps its letter case. Comparisons are not case-sensitive.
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

	/** Sets the path without loading the object. "None" and an empty text reset it. Also accepts "Class'/Game/A.A'". */
	void SetPath(FStringView path);
	void Reset() { *this = FSoftObjectPath(); }

	const FTopLevelAssetPath& GetAssetPath() const { return AssetPath; }
	FName GetLongPackageFName() const { return AssetPath.GetPackageName(); }
	FString GetLongPackageName() const;
	FString GetAssetName() const;
	/** Returns the part after the ":", or an empty string if there is none. */
	const FString& GetSubPathString() const { return SubPathString; }
	bool IsSubobject() const { return !SubPathString.IsEmpty(); }
	bool IsValid() const { return AssetPath.IsValid(); }
	bool IsNull() const { return AssetPath.IsNull(); }
	FString ToString() const;

	/** Write and read the path in the format of configuration files and other texts. */
	void ExportTextItem(FString& out, uint32 portFlags) const;
	bool ImportTextItem(const TCHAR*& text, uint32 portFlags);

	/** Finds the object in memory and never loads it. May be called on any thread. */
	UObject* ResolveObject() const;
	/** Finds the object, and loads its package if necessary. Returns null if there is no such object. Game thread only. */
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

struct ENGINE_API FSoftClassPath : FSoftObjectPath
{
	using FSoftObjectPath::FSoftObjectPath;
	explicit FSoftClassPath(const UClass* type);

	/** Returns the class at this path. Null if it is not in memory or not a class. */
	UClass* ResolveClass() const;
	template <typename T>
	UClass* TryLoadClass() const
	{
		return TryLoadClass(T::StaticClass());
	}
	/** Returns the class, and loads it if necessary. Returns null if the class is neither `base` nor derives from it. */
	UClass* TryLoadClass(const UClass* base) const;
};
