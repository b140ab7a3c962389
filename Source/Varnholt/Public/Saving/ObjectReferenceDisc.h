#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class AActor;
class FArchive;
class UClass;
class ULevel;
class UObject;
class UWorld;
class UWorldPartitionRuntimeCell;

/** While true, missing objects and levels are not logged. Set by code that creates them itself. Game thread only. */
extern VARNHOLT_API bool GSuppressSaveReferenceErrors;

/**
 * Reference to an object as it is stored in saves: the name of its level, and its path in this level.
 *
 * Objects outside of levels (classes, assets) have an empty level name and a full path. Both texts ignore case. Any thread can
 * create a reference, as long as no other thread changes the object. References are resolved only on the game thread.
 */
struct VARNHOLT_API FObjectReferenceDisc
{
	FString LevelName;
	/** Path below the package of the level, for example "World:PersistentLevel.Actor.Component". */
	FString PathName;

	FObjectReferenceDisc() = default;
	FObjectReferenceDisc(FString levelName, FString pathName) : LevelName(MoveTemp(levelName)), PathName(MoveTemp(pathName)) {}
	explicit FObjectReferenceDisc(const UObject* object) { Set(object); }

	/** The reference is empty if the object is null or not valid. */
	void Set(const UObject* object);
	void Reset();

	bool Valid() const { return !PathName.IsEmpty(); }
	bool IsInLevel() const { return !LevelName.IsEmpty(); }
	bool IsProbablyClass() const;
	/** Returns true if the reference means "no object": if it is empty, or names a class that was removed for good. */
	bool IsNullptr() const;
	FString ToString() const;
	/** Returns the path without the name of the world, for example "PersistentLevel.Actor.Component". */
	FString GetSubPathString() const;
	void ParseObjectName(FString& out_name) const;
	void ParseObjectNameAndPath(FString& out_path, FString& out_name) const;
	/** Returns the path relative to the package of the level that contains the object. */
	static void GetRelativePath(const UObject* object, FString& out_path);
	static const ULevel* FindOuterLevel(const UObject* object);

	// Resolving references

	/** Returns the level, even if its map was renamed. Null if the level is not loaded. */
	ULevel* FindLevel(UWorld* world) const;
	static const UWorldPartitionRuntimeCell* FindWorldPartitionCell(const UWorld* world, const FString& cellName);
	/** Returns the object, and loads it if necessary. The caller has to check the result with IsValid. */
	UObject* Resolve(UWorld* world) const;
	/** Returns the object if it is in memory under exactly this name, otherwise null. Safe on any thread while no objects are created. */
	UObject* FindInMemory(UWorld* world) const;
	/** Sets out_object, or sets out_outer if the caller has to create the object there. Returns false only if the level is not loaded. */
	bool ResolveWithRedirect(UWorld* world, const FString& outerPathName, UObject*& out_object, UObject*& out_outer) const;
	FObjectReferenceDisc MigrateToNewLevel(const FString& newLevelName) const;
	/** Searches for the actor in another level. If found, changes this reference to its new path. Otherwise returns null. */
	AActor* TryResolveActorWithNewLevel(UWorld* world, ULevel* level);

	// Redirects from saved paths to current paths. Needed if an object gets a new name when it is created. AddRedirector does not change
	// existing redirects.

	static void AddRedirector(const FString& oldPathName, const FString& newPathName);
	static bool FindRedirect(const FString& pathName, FString& out_newPathName);
	static void ClearRedirects();
	/** Changes PathName to the object's new path. Returns false if there is no redirect for the object or its actor. */
	bool BlueprintAttemptAutomaticRedirect();

	/** True while a blueprint is placed. References in the blueprint then lead to the new buildings, not to the original ones. */
	static bool ForceUseRedirects;
	/** True if a mod loader is active. Classes that a save refers to are then always loaded by their full path. */
	static bool IsModdingModuleLoaded;

	bool operator==(const FObjectReferenceDisc& other) const
	{
		return LevelName == other.LevelName && PathName == other.PathName;
	}
	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FObjectReferenceDisc& reference);

private:
	ULevel* InternalFindLevel(UWorld* world, const FString& name) const;
	/** Sets `out_searchOuter` to the object's world, or to null for objects outside of levels. Returns false if the level is not loaded. */
	bool FindSearchOuter(UWorld* world, UWorld*& out_searchOuter) const;
	/** Searches for the object in the world `searchOuter`. If `searchOuter` is null, loads the class or asset with this path. */
	static UObject* StaticFindOrLoad(const UClass* type, UWorld* searchOuter, const FString& pathName, bool isClass);
	UObject* FindUnderNewName(UWorld* searchOuter) const;
};

VARNHOLT_API uint32 GetTypeHash(const FObjectReferenceDisc& reference);
