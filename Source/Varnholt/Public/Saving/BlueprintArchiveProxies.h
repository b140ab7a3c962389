#pragma once

#include "Saving/ObjectArchivesFName.h"
#include "Saving/SaveRecords.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/Function.h"

class AActor;
class AQPBuildableBlueprintDesigner;

// The same two blobs as those of saves (ObjectArchiveProxies.h), for groups of buildings that are stored once and placed anywhere, any
// number of times. So places are relative to an origin, buildings are always made anew, and what they refer to among each other leads
// to the copies: through the redirects of FObjectReferenceDisc, which the caller clears before and after. What lies elsewhere in the
// world is out of their reach. Copied actors wait for DeferredBeginPlay, since their data come later. Needs no session. Game thread.

/** One entry of a table of contents. */
class VARNHOLT_API FBlueprintArchiveObjectTOCProxy : public FArchiveProxy
{
public:
	/** @param blueprintTransform   the origin that actors are written relative to, and placed relative to */
	FBlueprintArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world, const FTransform& blueprintTransform);

	/** Buildings will stand in that designer. */
	void SetBuildablesBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigner = designer; }
	/** Without it, any building may be spawned; never anything else. */
	void SetIsAllowed(const TFunction<bool(const UClass*)>& isAllowed) { mIsAllowed = isAllowed; }
	/** Leaves GSuppressSaveReferenceErrors set. */
	void SetSuppressSaveWarnings(bool suppress) { mSuppressSaveWarnings = suppress; }

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

private:
	void Write(UObject* object);
	UObject* ReadObject();
	UObject* SpawnActor(FActorSaveHeader& header, UClass* type);
	UObject* MakeObject(const FObjectSaveHeader& header, UClass* type, UObject* outer, const FString& storedPath) const;
	/** Files are passed on among players. They may only write into what they brought along. */
	bool IsPartOfBlueprint(const UObject* object) const;

	UWorld* const mWorld;
	const FTransform mBlueprintTransform;
	AQPBuildableBlueprintDesigner* mBlueprintDesigner = nullptr;
	TFunction<bool(const UClass*)> mIsAllowed;
	bool mSuppressSaveWarnings = false;
	/** By this reading. */
	TSet<const AActor*> mSpawnedActors;
};

/** One object's data: only its bytes. */
class VARNHOLT_API FBlueprintArchiveObjectDataProxy : public FArchiveProxy
{
public:
	FBlueprintArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world);

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

private:
	UWorld* const mWorld;
};

/** References lead to the copies. One that leads nowhere leaves the member as the object's constructor set it. */
class VARNHOLT_API FBlueprintObjectReaderFName : public FObjectReaderFName
{
public:
	FBlueprintObjectReaderFName(
		UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world, const FPackageFileVersion& packageVersion);

	using FObjectReaderFName::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FBlueprintObjectReaderFName"); }
};
