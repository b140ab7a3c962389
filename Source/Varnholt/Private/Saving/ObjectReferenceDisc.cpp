#include "Saving/ObjectReferenceDisc.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Map/QPWorldPartitionRuntimeSpatialHash.h"
#include "Misc/PackageName.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveErrors.h"
#include "Serialization/Archive.h"
#include "UObject/CoreRedirects.h"
#include "UObject/Package.h"
#include "UObject/SoftObjectPath.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"

bool GSuppressSaveReferenceErrors = false;
bool FObjectReferenceDisc::ForceUseRedirects = false;
bool FObjectReferenceDisc::IsModdingModuleLoaded = false;

/** Maps the old path of an object in a save or blueprint to its new path. */
static TMap<FString, FString>& GetRedirects()
{
	static TMap<FString, FString> redirects;
	return redirects;
}

/** Cache of resolved classes and assets by path, because a save refers to the same ones very often. */
static TMap<FString, TWeakObjectPtr<UObject>>& GetKnownAssets()
{
	static TMap<FString, TWeakObjectPtr<UObject>> assets;
	return assets;
}

FArchive& operator<<(FArchive& archive, FObjectReferenceDisc& reference)
{
	return archive << reference.LevelName << reference.PathName;
}

uint32 GetTypeHash(const FObjectReferenceDisc& reference)
{
	return HashCombine(GetTypeHash(reference.LevelName), GetTypeHash(reference.PathName));
}

// Creating references

const ULevel* FObjectReferenceDisc::FindOuterLevel(const UObject* object)
{
	while (object && !object->IsA<ULevel>())
	{
		object = object->GetOuter();
	}
	return static_cast<const ULevel*>(object);
}

void FObjectReferenceDisc::GetRelativePath(const UObject* object, FString& out_path)
{
	const ULevel* const level = FindOuterLevel(object);
	out_path = object ? object->GetPathName(level ? level->GetPackage() : nullptr) : FString();
}

void FObjectReferenceDisc::Set(const UObject* object)
{
	Reset();
	if (!IsValid(object))
	{
		return;
	}
	const ULevel* const level = FindOuterLevel(object);
	const UWorld* const world = level ? level->GetWorld() : nullptr;
	if (world && world->IsPartitionedWorld())
	{
		const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell();
		LevelName = cell                              ? cell->GetName()
					: level != world->PersistentLevel ? FPackageName::GetShortName(level->GetPackage()->GetName())
													  : world->GetName();
	}
	else if (IsValid(level))
	{
		LevelName = level->GetOuter()->GetName();
	}
	PathName = object->GetPathName(LevelName.IsEmpty() ? nullptr : level->GetPackage());
}

void FObjectReferenceDisc::Reset()
{
	LevelName.Reset();
	PathName.Reset();
}

// Parsing references

bool FObjectReferenceDisc::IsProbablyClass() const
{
	return LevelName.IsEmpty() && PathName.EndsWith(TEXT("_C"));
}

bool FObjectReferenceDisc::IsNullptr() const
{
	return (LevelName.IsEmpty() && PathName.IsEmpty()) ||
		   (IsProbablyClass() &&
			   FCoreRedirects::IsKnownMissing(FCoreRedirectObjectName(PathName), ECoreRedirectFlags::Type_Class));
}

FString FObjectReferenceDisc::ToString() const
{
	return LevelName + TEXT("::") + PathName;
}

FString FObjectReferenceDisc::GetSubPathString() const
{
	FString subPath;
	PathName.Split(TEXT(":"), nullptr, &subPath);
	return subPath;
}

void FObjectReferenceDisc::ParseObjectName(FString& out_name) const
{
	FString path;
	ParseObjectNameAndPath(path, out_name);
}

void FObjectReferenceDisc::ParseObjectNameAndPath(FString& out_path, FString& out_name) const
{
	if (!PathName.Split(TEXT("."), &out_path, &out_name, ESearchCase::IgnoreCase, ESearchDir::FromEnd))
	{
		out_path.Reset();
		out_name = PathName;
	}
}

// Finding levels

const UWorldPartitionRuntimeCell* FObjectReferenceDisc::FindWorldPartitionCell(const UWorld* world, const FString& cellName)
{
	return CastChecked<UQPWorldPartitionRuntimeSpatialHash>(world->GetWorldPartition()->GetRuntimeHash())
		->FindCellByName(FName(*cellName));
}

ULevel* FObjectReferenceDisc::InternalFindLevel(UWorld* world, const FString& name) const
{
	if (world->GetName() == name)
	{
		return world->PersistentLevel;
	}
	const UWorldPartitionRuntimeCell* const cell = world->IsPartitionedWorld() ? FindWorldPartitionCell(world, name) : nullptr;
	if (cell)
	{
		if (cell->GetCurrentState() > EWorldPartitionRuntimeCellState::Loaded && cell->GetLevel())
		{
			return cell->GetLevel();
		}
		UE_LOG(LogSave, Error,
			TEXT("Object Reference '%s' is contained inside of the World Partition Cell '%s', that is currently Unloaded. "
				 "References "
				 "to it from the current level will not be resolved!"),
			*ToString(), *cell->GetFullName());
		return nullptr;
	}
	for (ULevel* const level : world->GetLevels())
	{
		if (level && FPackageName::GetShortName(level->GetPackage()->GetName()) == name)
		{
			return level;
		}
	}
	return nullptr;
}

ULevel* FObjectReferenceDisc::FindLevel(UWorld* world) const
{
	if (ULevel* const level = InternalFindLevel(world, LevelName))
	{
		return level;
	}
	FString newName;
	if (UQPSaveSystem::FindNewMapName(LevelName, newName))
	{
		if (ULevel* const level = InternalFindLevel(world, newName))
		{
			return level;
		}
	}
	if (UQPSaveSystem::FindNewBlueprintWorldMapName(LevelName, newName))
	{
		return InternalFindLevel(world, newName);
	}
	UE_CLOG(!GSuppressSaveReferenceErrors, LogSave, Warning, TEXT("Failed to find level %s"), *LevelName);
	return nullptr;
}

bool FObjectReferenceDisc::FindSearchOuter(UWorld* world, UWorld*& out_searchOuter) const
{
	out_searchOuter = nullptr;
	if (!IsInLevel())
	{
		return true;
	}
	const ULevel* const level = FindLevel(world);
	out_searchOuter = level ? level->GetTypedOuter<UWorld>() : nullptr;
	if (out_searchOuter && IsValid(out_searchOuter->GetPackage()))
	{
		return true;
	}
	FSaveErrors::AddUnknownLevel(LevelName);
	return false;
}

// Finding objects

/**
 * Returns null for default objects and for objects in a level, whose references name the level. Only an edited file refers to them like to
 * an asset. It could change all later games, or objects that have nothing to do with the file.
 */
static UObject* AcceptAsset(UObject* object)
{
	return object && !object->IsTemplate() && !FObjectReferenceDisc::FindOuterLevel(object) ? object : nullptr;
}

UObject* FObjectReferenceDisc::StaticFindOrLoad(const UClass* type, UWorld* searchOuter, const FString& pathName, bool isClass)
{
	if (IsModdingModuleLoaded)
	{
		UE_CLOG(pathName.IsEmpty(), LogSave, Verbose, TEXT("NULL OrigInName! ObjectClass: %s  InObjectPackage: %s"),
			type ? *type->GetName() : TEXT("NullClass"), *GetPathNameSafe(searchOuter));
		if (isClass)
		{
			UObject* const loaded = StaticLoadObject(UObject::StaticClass(), nullptr, *pathName);
			UE_CLOG(!loaded, LogSave, Verbose, TEXT("Failed Additional Load object For Modded Content! %s"), *pathName);
			return AcceptAsset(loaded);
		}
	}
	if (!searchOuter)
	{
		return pathName.IsEmpty() ? nullptr
								  : AcceptAsset(StaticLoadObject(type ? type : UObject::StaticClass(), nullptr, *pathName));
	}
	// The path begins with the world's name and a colon. Searches only for the part behind the colon.
	int32 colon = INDEX_NONE;
	if (!pathName.FindChar(TEXT(':'), colon))
	{
		return pathName == searchOuter->GetName() ? searchOuter : nullptr;
	}
	return StaticFindObject(type, searchOuter, *pathName + colon + 1);
}

UObject* FObjectReferenceDisc::FindUnderNewName(UWorld* searchOuter) const
{
	FString newPath;
	if (searchOuter)
	{
		if (!FindRedirect(PathName, newPath))
		{
			UE_LOG(LogSave, Verbose, TEXT("Could not find Redirector for origPathName: %s -> %s"), *PathName, *newPath);
			return nullptr;
		}
		UE_LOG(LogSave, Verbose, TEXT("Found Redirector for origPathName: %s -> %s"), *PathName, *newPath);
	}
	else if (!UQPSaveSystem::FindNewClassName(PathName, newPath) && !UQPSaveSystem::FindNewObjectName(PathName, newPath))
	{
		return nullptr;
	}
	return StaticFindOrLoad(nullptr, searchOuter, newPath, IsProbablyClass());
}

UObject* FObjectReferenceDisc::FindInMemory(UWorld* world) const
{
	UObject* found = nullptr;
	if (!IsInLevel())
	{
		const FSoftObjectPath path(PathName);
		found = path.GetAssetName().IsEmpty() ? nullptr : AcceptAsset(path.ResolveObject());
	}
	else if (FName(*LevelName, FNAME_Find) == world->GetFName())
	{
		found = StaticFindOrLoad(nullptr, world, PathName, false);
	}
	return IsValid(found) ? found : nullptr;
}

UObject* FObjectReferenceDisc::Resolve(UWorld* world) const
{
	const TWeakObjectPtr<UObject>* const known = IsInLevel() ? nullptr : GetKnownAssets().Find(PathName);
	if (UObject* const asset = known ? known->Get() : nullptr)
	{
		return asset;
	}
	UWorld* searchOuter = nullptr;
	if (PathName.IsEmpty() || !FindSearchOuter(world, searchOuter))
	{
		UE_LOG(LogSave, Log, TEXT("Failed To find Search Outer!"));
		return nullptr;
	}
	if (IsNullptr())
	{
		UE_LOG(LogSave, Log, TEXT("ReferenceDisc is NULL!"));
		return nullptr;
	}
	UE_LOG(LogSave, Verbose, TEXT("Internal Resolve: SearchOuter: %s  PathName: %s"),
		searchOuter ? *searchOuter->GetName() : TEXT("Null"), *PathName);
	UObject* found = StaticFindOrLoad(nullptr, searchOuter, PathName, IsProbablyClass());
	if (!IsValid(found))
	{
		found = FindUnderNewName(searchOuter);
	}
	if (!IsValid(found) && !GSuppressSaveReferenceErrors)
	{
		FSaveErrors::AddUnknownObject(*this);
	}
	if (!searchOuter && IsValid(found))
	{
		GetKnownAssets().Add(PathName, found);
	}
	return found;
}

bool FObjectReferenceDisc::ResolveWithRedirect(
	UWorld* world, const FString& outerPathName, UObject*& out_object, UObject*& out_outer) const
{
	UWorld* searchOuter = nullptr;
	if (PathName.IsEmpty() || !FindSearchOuter(world, searchOuter))
	{
		return false;
	}
	if (IsNullptr())
	{
		return true;
	}
	UE_LOG(LogSave, Verbose, TEXT("(ResolveWithRedirect):: SearchOuter: %s  OuterName: %s"), *GetPathNameSafe(searchOuter),
		*outerPathName);

	const bool isClass = IsProbablyClass();
	out_object = StaticFindOrLoad(nullptr, searchOuter, PathName, isClass);
	if (IsValid(out_object))
	{
		return true;
	}
	// outerPathName is only set for subobjects of an actor. It is empty for the actor itself.
	const bool hasOuter = !outerPathName.IsEmpty();
	if (!ForceUseRedirects && hasOuter)
	{
		out_outer = StaticFindOrLoad(UObject::StaticClass(), searchOuter, outerPathName, isClass);
	}
	FString newOuterPath;
	bool isOuterRedirected = false;
	if (hasOuter && (!out_outer || ForceUseRedirects))
	{
		FindRedirect(outerPathName, newOuterPath);
		out_outer = StaticFindOrLoad(UObject::StaticClass(), searchOuter, newOuterPath, isClass);
		isOuterRedirected = out_outer != nullptr;
	}

	// Searches for the object under a new name, unless the caller can create it in `out_outer`.
	if (!searchOuter || !IsValid(out_outer))
	{
		out_object = FindUnderNewName(searchOuter);
	}
	if (!out_object && isOuterRedirected)
	{
		FString name;
		ParseObjectName(name);
		out_object = StaticFindOrLoad(nullptr, searchOuter, newOuterPath + TEXT(".") + name, isClass);
	}
	if (!IsValid(out_object) && !GSuppressSaveReferenceErrors)
	{
		FSaveErrors::AddUnknownObject(*this);
	}
	return true;
}

// Objects that are now in another level

FObjectReferenceDisc FObjectReferenceDisc::MigrateToNewLevel(const FString& newLevelName) const
{
	if (!IsInLevel())
	{
		return *this;
	}
	FString path = PathName;
	path.RemoveFromStart(LevelName);
	return FObjectReferenceDisc(newLevelName, newLevelName + path);
}

AActor* FObjectReferenceDisc::TryResolveActorWithNewLevel(UWorld* world, ULevel* level)
{
	const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell();
	const FString levelName = !world->IsPartitionedWorld() ? level->GetOuter()->GetName()
							  : cell                       ? cell->GetName()
														   : world->GetName();
	const FObjectReferenceDisc migrated = MigrateToNewLevel(levelName);
	AActor* const actor = Cast<AActor>(migrated.Resolve(world));
	if (!IsValid(actor))
	{
		return nullptr;
	}
	*this = migrated;
	return actor;
}

// Redirects for changed paths

void FObjectReferenceDisc::AddRedirector(const FString& oldPathName, const FString& newPathName)
{
	TMap<FString, FString>& redirects = GetRedirects();
	if (!redirects.Contains(oldPathName))
	{
		redirects.Add(oldPathName, newPathName);
	}
}

bool FObjectReferenceDisc::FindRedirect(const FString& pathName, FString& out_newPathName)
{
	const TMap<FString, FString>& redirects = GetRedirects();
	const FString* const newPathName = redirects.IsEmpty() ? nullptr : redirects.Find(pathName);
	if (newPathName)
	{
		out_newPathName = *newPathName;
	}
	return newPathName != nullptr;
}

void FObjectReferenceDisc::ClearRedirects()
{
	GetRedirects().Empty();
	GetKnownAssets().Empty();
}

bool FObjectReferenceDisc::BlueprintAttemptAutomaticRedirect()
{
	if (PathName.IsEmpty())
	{
		return false;
	}
	UE_LOG(LogFactoryBlueprint, Verbose, TEXT("Attemp redirect for: %s "), *PathName);
	FString outerPath;
	FString name;
	ParseObjectNameAndPath(outerPath, name);
	// The redirects contain only actors. So for a subobject, such as "World:PersistentLevel.Actor.Component", searches for a redirect of
	// its outer.
	const bool isWholePath = !outerPath.Contains(TEXT("."));
	FString newPath;
	if (!FindRedirect(isWholePath ? PathName : outerPath, newPath))
	{
		UE_LOG(LogFactoryBlueprint, Verbose, TEXT("No Redirects for Redirected: %s -> %s"), *PathName, *newPath);
		return false;
	}
	const FString oldPath = PathName;
	PathName = isWholePath ? newPath : newPath + TEXT(".") + name;
	UE_LOG(LogFactoryBlueprint, Verbose, TEXT("ObjectRef Redirected: %s -> %s"), *oldPath, *PathName);
	return true;
}
