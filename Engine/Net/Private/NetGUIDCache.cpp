#include "NetGUIDCache.h"

#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/World.h"
#include "HeldReferences.h"
#include "UObject/Package.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"

FString FNetGUIDCache::GetLevelName(const ULevel* level, const UWorld* world)
{
	if (level == world->PersistentLevel)
	{
		return FString();
	}
	if (const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell())
	{
		return cell->LevelPackage.ToString();
	}
	for (const ULevelStreaming* streaming : world->GetStreamingLevels())
	{
		if (streaming && streaming->GetLoadedLevel() == level)
		{
			return streaming->GetWorldAssetPackageFName().ToString();
		}
	}
	return level->GetPackage()->GetName();
}

FArchive& operator<<(FArchive& archive, FNetName& name)
{
	uint8 isInLevel = name.bInLevel;
	archive << name.Below;
	archive.SerializeBits(&isInLevel, 1);
	name.bInLevel = isInLevel != 0;
	if (name.bInLevel)
	{
		archive << name.Level;
	}
	return archive << name.Path;
}

FNetGUIDCache::FNetGUIDCache(bool isServer) : bIsServer(isServer), References(MakeUnique<FHeldReferences>())
{
	if (!isServer)
	{
		LevelAddedHandle = FWorldDelegates::LevelAddedToWorld.AddRaw(this, &FNetGUIDCache::OnLevelAdded);
		LevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddRaw(this, &FNetGUIDCache::OnLevelRemoved);
	}
}

FNetGUIDCache::~FNetGUIDCache()
{
	FWorldDelegates::LevelAddedToWorld.Remove(LevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(LevelRemovedHandle);
}

void FNetGUIDCache::SetWorld(UWorld* world)
{
	World = world;
}

FNetworkGUID FNetGUIDCache::Find(const UObject* object) const
{
	const FNetworkGUID* const known = object ? Numbers.Find({FWeakObjectPtr(object)}) : nullptr;
	return known ? *known : FNetworkGUID();
}

FNetworkGUID FNetGUIDCache::GetOrAssign(const UObject* object)
{
	FNetworkGUID guid;
	if (!IsValid(object))
	{
		return guid;
	}
	guid = Find(object);
	if (!guid.IsValid() && bIsServer)
	{
		const bool isNamed = object->IsNameStableForNetworking();
		FNetName name;
		if (isNamed ? FindName(object, name) : object->IsSupportedForNetworking())
		{
			// The lowest ObjectId is 2, because the value 1 has another meaning in messages (see NameFollows).
			guid.ObjectId = ++LastNumber << 1 | uint64(isNamed);
			Store(guid, object);
		}
	}
	return guid;
}

UObject* FNetGUIDCache::Resolve(FNetworkGUID guid)
{
	const FWeakObjectPtr* const known = Objects.Find(guid);
	UObject* object = known ? known->Get() : nullptr;
	if (object || !IsNamed(guid))
	{
		return object;
	}
	FKnownName* const name = Names.Find(guid);
	if (!name || name->bIsUnknown)
	{
		return nullptr;
	}
	object = FindNamed(*name);
	if (object)
	{
		Store(guid, object);
	}
	else
	{
		name->bIsUnknown = !CanLeave(guid);
	}
	return object;
}

void FNetGUIDCache::Store(FNetworkGUID guid, const UObject* object)
{
	DropDead();
	Objects.Add(guid, FWeakObjectPtr(object));
	Numbers.Add({FWeakObjectPtr(object)}, guid);
}

void FNetGUIDCache::DropDead()
{
	// Removes entries of destroyed objects. Checks only two for each new entry, because checking all would take too long.
	for (int32 left = 2; left > 0 && Numbers.GetMaxIndex() > 0; --left)
	{
		NextToDrop = (NextToDrop + 1) % Numbers.GetMaxIndex();
		const FSetElementId id = FSetElementId::FromInteger(NextToDrop);
		if (Numbers.IsValidId(id) && !Numbers.Get(id).Key.Object.IsValid())
		{
			const FNetworkGUID guid = Numbers.Get(id).Value;
			Numbers.Remove(id);
			// The GUID may already belong to a new object. The entry of the new object has to stay.
			if (const FWeakObjectPtr* const object = Objects.Find(guid); object && !object->IsValid())
			{
				Objects.Remove(guid);
			}
		}
	}
}

bool FNetGUIDCache::FindName(const UObject* object, FNetName& name)
{
	const UObject* common = object;
	for (; !common->IsA<UPackage>(); common = common->GetOuter())
	{
		if (common->IsA<ULevel>())
		{
			const UWorld* const world = World.Get();
			name.bInLevel = world && common->GetWorld() == world;
			name.Level = name.bInLevel ? GetLevelName(static_cast<const ULevel*>(common), world) : FString();
			break;
		}
		if (common->IsA<UWorld>())
		{
			return false;
		}
		if (!common->IsNameStableForNetworking())
		{
			name.Below = common == object ? FNetworkGUID() : GetOrAssign(common);
			break;
		}
	}
	const bool isAsset = common->IsA<UPackage>();
	name.Path = isAsset ? object->GetPathName() : common == object ? FString() : object->GetPathName(common);
	return isAsset || name.bInLevel || name.Below.IsValid();
}

UObject* FNetGUIDCache::FindNamed(const FNetName& name)
{
	UObject* const common = name.Below.IsValid() ? Resolve(name.Below) : name.bInLevel ? FindLevel(name.Level) : nullptr;
	if (common)
	{
		return name.Path.IsEmpty() ? common : StaticFindObject(nullptr, common, *name.Path);
	}
	if (name.Below.IsValid() || name.bInLevel || name.Path.IsEmpty())
	{
		return nullptr;
	}
	UObject* const found = bIsServer ? StaticFindObject(nullptr, nullptr, *name.Path)
									 : StaticLoadObject(UObject::StaticClass(), nullptr, *name.Path);
	// Never returns objects in a world, because the path could lead to the wrong world.
	return found && !found->IsA<UWorld>() && !found->GetTypedOuter<UWorld>() ? found : nullptr;
}

ULevel* FNetGUIDCache::FindLevel(const FString& name) const
{
	const UWorld* const world = World.Get();
	if (!world || name.IsEmpty())
	{
		return world ? world->PersistentLevel.Get() : nullptr;
	}
	// Compares FNames where possible. A client can send a hundred thousand level names at once, and a large map has hundreds of levels.
	const FName package(*name, FNAME_Find);
	for (int32 index = 0; !package.IsNone() && index < world->GetNumLevels(); ++index)
	{
		ULevel* const level = world->GetLevel(index);
		const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell();
		if (cell ? cell->LevelPackage == package : GetLevelName(level, world) == name)
		{
			return level;
		}
	}
	return nullptr;
}

bool FNetGUIDCache::IsInGame(const UObject* object) const
{
	const ULevel* const level = object ? object->GetTypedOuter<ULevel>() : nullptr;
	return level && level->GetWorld() == World.Get();
}

bool FNetGUIDCache::CanLeave(FNetworkGUID guid) const
{
	const FKnownName* const name = IsNamed(guid) ? Names.Find(guid) : nullptr;
	return !name || name->Below.IsValid() || name->bInLevel;
}

bool FNetGUIDCache::IsMissing(FNetworkGUID guid)
{
	const FKnownName* const name = Names.Find(guid);
	return name && !name->bIsUnknown &&
		   (name->Below.IsValid() ? Resolve(name->Below) != nullptr : FindLevel(name->Level) != nullptr);
}

// Client side

void FNetGUIDCache::Register(FNetworkGUID guid, UObject* object)
{
	Store(guid, object);
	References->Expect(guid);
	if (const TArray<FNetworkGUID>* const below = NamesBelow.Find(guid))
	{
		for (const FNetworkGUID name : *below)
		{
			References->Expect(name);
		}
	}
}

void FNetGUIDCache::RegisterName(FNetworkGUID guid, FNetName name)
{
	if (!IsNamed(guid) || Names.Contains(guid))
	{
		return;
	}
	if (name.Below.IsValid() || name.bInLevel)
	{
		NamesBelow.FindOrAdd(name.Below).Add(guid);
	}
	Names.Add(guid, FKnownName{MoveTemp(name)});
	References->Expect(guid);
}

void FNetGUIDCache::Forget(FNetworkGUID guid)
{
	if (const TArray<FNetworkGUID>* const below = NamesBelow.Find(guid))
	{
		for (const FNetworkGUID name : *below)
		{
			Leave(name);
		}
	}
	Leave(guid);
}

void FNetGUIDCache::Leave(FNetworkGUID guid)
{
	FWeakObjectPtr object;
	if (Objects.RemoveAndCopyValue(guid, object))
	{
		References->Empty(guid, object.Get(true));
		Numbers.Remove({object});
	}
}

void FNetGUIDCache::OnLevelAdded(ULevel* level, UWorld* world)
{
	const TArray<FNetworkGUID>* const names = world == World.Get() ? NamesBelow.Find(FNetworkGUID()) : nullptr;
	if (names)
	{
		const FString levelName = GetLevelName(level, world);
		for (const FNetworkGUID guid : *names)
		{
			if (Names[guid].Level == levelName)
			{
				References->Expect(guid);
			}
		}
	}
}

void FNetGUIDCache::OnLevelRemoved(ULevel* level, UWorld* world)
{
	const TArray<FNetworkGUID>* const names = world == World.Get() && level ? NamesBelow.Find(FNetworkGUID()) : nullptr;
	if (names)
	{
		const FString levelName = GetLevelName(level, world);
		for (const FNetworkGUID guid : *names)
		{
			if (Names[guid].Level == levelName)
			{
				Leave(guid);
			}
		}
	}
}

void FNetGUIDCache::HealReferences()
{
	References->Heal(*this);
}
