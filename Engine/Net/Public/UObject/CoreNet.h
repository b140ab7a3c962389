#pragma once

// Replication of objects and structs: which members are sent, and how values and references become bits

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

/** A replicated member, or one element of a replicated fixed array. Created in UObject::GetLifetimeReplicatedProps. */
struct FLifetimeProperty
{
	/** Value of FProperty::RepIndex. For elements of a fixed array, the element's index is added. */
	uint16 RepIndex = 0;
	ELifetimeCondition Condition = COND_None;
	ELifetimeRepNotifyCondition RepNotifyCondition = REPNOTIFY_OnChanged;
	/** True if the member is compared only after code has marked it as changed. See Net/Core/PushModel/PushModel.h. */
	bool bIsPushBased = false;

	bool operator==(const FLifetimeProperty& other) const = default;
};

/** Parameter of AActor::PreReplication. Has no members. */
class IRepChangedPropertyTracker
{
};

/** Converts object references into a form for the other side of a connection, and back. Each connection has its own. */
UCLASS(Abstract, Transient)
class ENGINE_API UPackageMap : public UObject
{
	GENERATED_BODY()

public:
	/** Writes or reads an object reference. Reads null if the object is unknown or of another class. */
	virtual bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) { return false; }
	/** Returns true if the other side may create this new FName here. FNames are never freed, so their number is limited. */
	virtual bool MayBringName(FStringView name) { return true; }
};

/** Writes data for the other side of a connection. Object references go through the package map. */
class ENGINE_API FNetBitWriter : public FBitWriter
{
public:
	explicit FNetBitWriter(UPackageMap* map = nullptr, int64 initialBits = 0) : FBitWriter(initialBits), PackageMap(map) {}

	using FBitWriter::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	/** Soft references are sent as paths. */
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	UPackageMap* PackageMap;
};

/** Reads data from the other side of a connection. The memory has to outlive the reader. */
class ENGINE_API FNetBitReader : public FBitReader
{
public:
	FNetBitReader(UPackageMap* map, const uint8* data, int64 numBits) : FBitReader(data, numBits), PackageMap(map) {}
	FNetBitReader(FNetBitReader& source, int64 numBits) : FBitReader(source, numBits), PackageMap(source.PackageMap) {}

	using FBitReader::operator<<;
	/** Sets the error flag if the sender may not create this FName (see UPackageMap::MayBringName). */
	FArchive& operator<<(FName& value) override;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	/** Reads the path, but does not load the object. */
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	UPackageMap* PackageMap;
};

/** Describes which data of a struct one connection already has. A delta serializer then writes only the changes. */
class INetDeltaBaseState
{
public:
	virtual ~INetDeltaBaseState() = default;
	virtual bool IsStateEqual(INetDeltaBaseState* other) = 0;
	virtual void CountBytes(FArchive& archive) const {}
};

/** Functions that a delta serializer may call. */
class INetSerializeCB
{
public:
	virtual ~INetSerializeCB() = default;
	/** Writes or reads the struct at info.Data with its own serializer, or member by member if it has none. */
	virtual void NetSerializeStruct(struct FNetDeltaSerializeInfo& info) = 0;
};

/**
 * Parameter of `bool NetDeltaSerialize(FNetDeltaSerializeInfo&)`, with which structs send only their changes.
 *
 * The function writes the changes since OldState to Writer, or reads them from Reader, whichever is set. Returns true if there were any.
 */
struct FNetDeltaSerializeInfo
{
	FBitWriter* Writer = nullptr;
	FBitReader* Reader = nullptr;
	UPackageMap* Map = nullptr;
	/** Connection to which the data is sent, or from which it was received. */
	UNetConnection* Connection = nullptr;
	/** Object that contains the struct. */
	UObject* Object = nullptr;
	/** The struct that is written or read. */
	void* Data = nullptr;
	/** Type of the struct at Data. */
	UStruct* Struct = nullptr;

	/** State to compare with: the last one sent, or after packet loss the last confirmed one. Null if there is none. */
	INetDeltaBaseState* OldState = nullptr;
	/** NetDeltaSerialize stores the new state here. It may reuse and change the object at OldState. */
	TSharedPtr<INetDeltaBaseState>* NewState = nullptr;

	INetSerializeCB* NetSerializeCB = nullptr;
	TSet<FNetworkGUID>* GatherGuidReferences = nullptr;
	int32 CustomDeltaIndex = INDEX_NONE;
	FString DebugName;
};
