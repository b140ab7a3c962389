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

/** While set, objects and levels that are not there are no news: whoever asks will make them. Game thread. */
extern VARNHOLT_API bool GSuppressSaveReferenceErrors;

/**
 * An object as saves name it: the level that holds it, and its path below that level's package.
 *
 * What lies in no level (classes, assets) has an empty level name and its whole path. Both texts are compared without regard to
 * case. Any thread may build references of objects that nobody changes; the game thread resolves them, one load at a time.
 */
struct VARNHOLT_API FObjectReferenceDisc
{
	FString LevelName;
	/** "World:PersistentLevel.Actor.Component" */
	FString PathName;

	FObjectReferenceDisc() = default;
	FObjectReferenceDisc(FString levelName, FString pathName) : LevelName(MoveTemp(levelName)), PathName(MoveTemp(pathName)) {}
	explicit FObjectReferenceDisc(const UObject* object) { Set(object); }

	/** Empty for null and for garbage. */
	void Set(const UObject* object);
	void Reset();

	bool Valid() const { return !PathName.IsEmpty(); }
	bool IsInLevel() const { return !LevelName.IsEmpty(); }
	bool IsProbablyClass() const;
	/** Stands for "no object": empty, or a class that was removed for good. */
	bool IsNullptr() const;
	FString ToString() const;
	/** The path below the world: the same whichever level or cell holds the object. */
	FString GetSubPathString() const;
	void ParseObjectName(FString& out_name) const;
	void ParseObjectNameAndPath(FString& out_path, FString& out_name) const;
	/** A path relative to the package of the level that holds the object. */
	static void GetRelativePath(const UObject* object, FString& out_path);
	static const ULevel* FindOuterLevel(const UObject* object);

	// Finding what a reference means.

	/** The level of that name, also when its map was renamed since. */
	ULevel* FindLevel(UWorld* world) const;
	static const UWorldPartitionRuntimeCell* FindWorldPartitionCell(const UWorld* world, const FString& cellName);
	/** Null, or an object that is about to go, when there is no such object. */
	UObject* Resolve(UWorld* world) const;
	/** The object if it stands under that very name, else null. Loads and reports nothing: for any thread while nobody makes objects. */
	UObject* FindInMemory(UWorld* world) const;
	/**
	 * The same as Resolve for an object of a table of contents. Where there is none, also the outer in which to make it.
	 * False when its level is not there.
	 */
	bool ResolveWithRedirect(UWorld* world, const FString& outerPathName, UObject*& out_object, UObject*& out_outer) const;
	/** The same object in another level. */
	FObjectReferenceDisc MigrateToNewLevel(const FString& newLevelName) const;
	/** Looks for the actor in that level. If it is there, the reference leads to it from now on. */
	AActor* TryResolveActorWithNewLevel(UWorld* world, ULevel* level);

	// Objects that got another path in this load. The first redirect of a path counts.

	static void AddRedirector(const FString& oldPathName, const FString& newPathName);
	static bool FindRedirect(const FString& pathName, FString& out_newPathName);
	static void ClearRedirects();
	/** Follows the redirect of the object, or of the outer that it lies in. */
	bool BlueprintAttemptAutomaticRedirect();

	/** Outers are looked up through redirects only: for stored blueprints, whose originals may still stand. */
	static bool ForceUseRedirects;
	/** Mods bring content that has to be loaded wherever it is named. */
	static bool IsModdingModuleLoaded;

	bool operator==(const FObjectReferenceDisc& other) const
	{
		return LevelName == other.LevelName && PathName == other.PathName;
	}
	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FObjectReferenceDisc& reference);

private:
	ULevel* InternalFindLevel(UWorld* world, const FString& name) const;
	/** Where the object is looked up: below its level's own world, or anywhere for null. False when the level is not there. */
	bool FindSearchOuter(UWorld* world, UWorld*& out_searchOuter) const;
	/** What lies in levels is only found; the rest is loaded. */
	static UObject* StaticFindOrLoad(const UClass* type, UWorld* searchOuter, const FString& pathName, bool isClass);
	UObject* FindUnderNewName(UWorld* searchOuter) const;
};

VARNHOLT_API uint32 GetTypeHash(const FObjectReferenceDisc& reference);
