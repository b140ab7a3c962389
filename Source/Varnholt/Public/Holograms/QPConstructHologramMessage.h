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

	/** The server does not use this member. It uses the ID that is a separate parameter of Server_ConstructHologram. */
	UPROPERTY()
	FNetConstructionID ConstructionID;
	UPROPERTY()
	TSubclassOf<UQPRecipe> Recipe;
	/**
	 * Building to be replaced, or null. The server uses its own preview instead of this member, because a lightweight building has no actor
	 * on the server. The reference would be null there.
	 */
	UPROPERTY()
	TObjectPtr<AActor> UpgradeActor;
	/**
	 * Written by AQPHologram::SerializeConstructMessage. Empty if the player who builds is also the host, because the server and this
	 * player then share one preview.
	 */
	UPROPERTY()
	TArray<uint8> SerializedHologramData;
	UPROPERTY()
	int64 NumBits = 0;
};

/**
 * Archive that writes references to previews as the names that lead to them from the root preview. The server has its own previews with the
 * same names, and finds them this way. All other data is passed to the inner archive unchanged.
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
