#pragma once

#include "Saving/ObjectArchivesFName.h"
#include "Saving/SaveRecords.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/Function.h"

class AActor;
class AQPBuildableBlueprintDesigner;

// Blueprints are groups of buildings that are stored once, and can be placed anywhere and any number of times. They are stored in the
// same two blobs as saves (ObjectArchiveProxies.h).
//
// - Transforms are relative to an origin.
// - Buildings are always spawned anew. The redirects of FObjectReferenceDisc replace references between the original buildings with
//   references between the new ones. The caller clears these redirects before and after reading a blueprint.
// - References to other objects in the world are not possible.
// - The new actors do not begin play until the caller calls DeferredBeginPlay(), because their data has to be read first.
//
// The classes work without a save session, and only on the game thread.

/** Reads or writes one entry of a table of contents. */
class VARNHOLT_API FBlueprintArchiveObjectTOCProxy : public FArchiveProxy
{
public:
	/** @param blueprintTransform   origin to which the transforms of actors are relative */
	FBlueprintArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world, const FTransform& blueprintTransform);

	void SetBuildablesBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigner = designer; }
	/** Only buildings for which the filter returns true are spawned. Without a filter, all buildings. Other actors are never spawned. */
	void SetIsAllowed(const TFunction<bool(const UClass*)>& isAllowed) { mIsAllowed = isAllowed; }
	/**
	 * If true, missing objects are not logged while the blueprint is read. The caller has to reset GSuppressSaveReferenceErrors afterwards.
	 */
	void SetSuppressSaveWarnings(bool suppress) { mSuppressSaveWarnings = suppress; }

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

private:
	void Write(UObject* object);
	UObject* ReadObject();
	UObject* SpawnActor(FActorSaveHeader& header, UClass* type);
	UObject* MakeObject(const FObjectSaveHeader& header, UClass* type, UObject* outer, const FString& storedPath) const;
	/** Returns true if the object belongs to an actor spawned for this blueprint. Blueprint files must not change any other objects. */
	bool IsPartOfBlueprint(const UObject* object) const;

	UWorld* const mWorld;
	const FTransform mBlueprintTransform;
	AQPBuildableBlueprintDesigner* mBlueprintDesigner = nullptr;
	TFunction<bool(const UClass*)> mIsAllowed;
	bool mSuppressSaveWarnings = false;
	TSet<const AActor*> mSpawnedActors;
};

/** Reads or writes the data of one object in a blueprint. */
class VARNHOLT_API FBlueprintArchiveObjectDataProxy : public FArchiveProxy
{
public:
	FBlueprintArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world);

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

private:
	UWorld* const mWorld;
};

/**
 * Reads the members of an object from a blueprint. References lead to the newly created objects. Unresolved references keep the default
 * value.
 */
class VARNHOLT_API FBlueprintObjectReaderFName : public FObjectReaderFName
{
public:
	FBlueprintObjectReaderFName(
		UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world, const FPackageFileVersion& packageVersion);

	using FObjectReaderFName::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FBlueprintObjectReaderFName"); }
};
