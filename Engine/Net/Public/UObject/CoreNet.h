#pragma once

// What objects and structs have to do with replication: which members travel, how values and references become bits.

#include "CoreMinimal.h"
#include "Misc/NetworkGuid.h"
#include "Serialization/BitReader.h"
#include "Serialization/BitWriter.h"
#include "UObject/CoreNetTypes.h"
#include "UObject/Object.h"
#include "CoreNet.generated.h"

class INetDeltaBaseState;
class UNetConnection;
class UPackageMap;
class UStruct;

/** A replicated member, or one element of a fixed array, as UObject::GetLifetimeReplicatedProps registers it. */
struct FLifetimeProperty
{
	/** FProperty::RepIndex, plus the place in a fixed array. */
	uint16 RepIndex = 0;
	ELifetimeCondition Condition = COND_None;
	ELifetimeRepNotifyCondition RepNotifyCondition = REPNOTIFY_OnChanged;
	/** Compared only after a mark: see Net/Core/PushModel/PushModel.h. */
	bool bIsPushBased = false;

	bool operator==(const FLifetimeProperty& other) const = default;
};

/** What AActor::PreReplication is given. There is nothing to ask of it. */
class IRepChangedPropertyTracker
{
};

/** Turns references to objects into what the other machine understands, and back. One for each connection. */
UCLASS(Abstract, Transient)
class ENGINE_API UPackageMap : public UObject
{
	GENERATED_BODY()

public:
	/** What cannot be resolved, or is of another class, reads null, and the stream stays in step. */
	virtual bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) { return false; }
	/** Names stay in memory for ever, so that not everybody may bring new ones. */
	virtual bool MayBringName(FStringView name) { return true; }
};

/** Bits for another machine. References to objects go through the package map. */
class ENGINE_API FNetBitWriter : public FBitWriter
{
public:
	explicit FNetBitWriter(UPackageMap* map = nullptr, int64 initialBits = 0) : FBitWriter(initialBits), PackageMap(map) {}

	using FBitWriter::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	/** Soft references travel as paths. */
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	UPackageMap* PackageMap;
};

/** Bits from another machine. The memory has to outlive the reader. */
class ENGINE_API FNetBitReader : public FBitReader
{
public:
	FNetBitReader(UPackageMap* map, const uint8* data, int64 numBits) : FBitReader(data, numBits), PackageMap(map) {}
	FNetBitReader(FNetBitReader& source, int64 numBits) : FBitReader(source, numBits), PackageMap(source.PackageMap) {}

	using FBitReader::operator<<;
	/** One that nobody knows here, and that the other machine may not bring, sets the error. */
	FArchive& operator<<(FName& value) override;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	/** Nothing is loaded on arrival. */
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	UPackageMap* PackageMap;
};

/** What a struct with a delta serialiser remembers of one connection. States may hold others. */
class INetDeltaBaseState
{
public:
	virtual ~INetDeltaBaseState() = default;
	virtual bool IsStateEqual(INetDeltaBaseState* other) = 0;
	virtual void CountBytes(FArchive& archive) const {}
};

/** What a delta serialiser may ask back. */
class INetSerializeCB
{
public:
	virtual ~INetSerializeCB() = default;
	/** Moves the struct at `Data` as replication would: its own form if it has one, else its members. */
	virtual void NetSerializeStruct(struct FNetDeltaSerializeInfo& info) = 0;
};

/**
 * What `bool NetDeltaSerialize(FNetDeltaSerializeInfo&)` is given. It writes what this connection does not have yet, or reads it;
 * with neither writer nor reader it answers false. What it wrote goes out only if it answers true.
 */
struct FNetDeltaSerializeInfo
{
	FBitWriter* Writer = nullptr;
	FBitReader* Reader = nullptr;
	UPackageMap* Map = nullptr;
	/** The one that is served. */
	UNetConnection* Connection = nullptr;
	/** The object that the struct belongs to, the struct, and its type. */
	UObject* Object = nullptr;
	void* Data = nullptr;
	UStruct* Struct = nullptr;

	/** What NewState was set to the last time, null at first; after a loss, the last state that is known to have arrived. */
	INetDeltaBaseState* OldState = nullptr;
	/** May be given the object that OldState points to. */
	TSharedPtr<INetDeltaBaseState>* NewState = nullptr;

	INetSerializeCB* NetSerializeCB = nullptr;
	TSet<FNetworkGUID>* GatherGuidReferences = nullptr;
	int32 CustomDeltaIndex = INDEX_NONE;
	FString DebugName;
};
