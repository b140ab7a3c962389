#pragma once

#include "Buildables/QPNetConstructionID.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/SubclassOf.h"
#include "QPConstructHologramMessage.generated.h"

class AActor;
class AQPHologram;
class UQPRecipe;

/** Request of a client to the server to build what the client's preview shows. */
USTRUCT()
struct VARNHOLT_API FConstructHologramMessage
{
	GENERATED_BODY()

	/** Returns true if the byte array can hold NumBits. Has to be checked before a message from a client is read. */
	bool HasValidSize() const { return NumBits >= 0 && NumBits <= int64(SerializedHologramData.Num()) * 8; }

	/** Only used by the client. The server gets the ID as a separate parameter of Server_ConstructHologram. */
	UPROPERTY()
	FNetConstructionID ConstructionID;
	UPROPERTY()
	TSubclassOf<UQPRecipe> Recipe;
	/** Building to be replaced, or null. Not read at the moment, because the server's preview finds this building itself. */
	UPROPERTY()
	TObjectPtr<AActor> UpgradeActor;
	/**
	 * Written by AQPHologram::SerializeConstructMessage. Empty if the host builds, because the host's preview is also the server's preview.
	 */
	UPROPERTY()
	TArray<uint8> SerializedHologramData;
	UPROPERTY()
	int64 NumBits = 0;
};

/**
 * Archive for data that refers to previews. Writes each reference as a path of names from the root preview, so that the server finds its
 * own preview.
 */
class VARNHOLT_API FQPPendingConstructionHologramArchive : public FArchiveProxy
{
public:
	FQPPendingConstructionHologramArchive(FArchive& innerArchive, AQPHologram* root)
		: FArchiveProxy(innerArchive), mRootHologram(root)
	{
	}

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;

private:
	void WriteReference(UObject* object);
	UObject* ReadReference();

	AQPHologram* mRootHologram;
};
