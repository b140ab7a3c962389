#pragma once

#include "Buildables/QPNetConstructionID.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/SubclassOf.h"
#include "QPConstructHologramMessage.generated.h"

class AActor;
class AQPHologram;
class UQPRecipe;

/** A player asks the server to build what their preview shows. */
USTRUCT()
struct VARNHOLT_API FConstructHologramMessage
{
	GENERATED_BODY()

	/** Whether the number of bits is one that the bytes can hold. Ask before you read a message from another machine. */
	bool HasValidSize() const { return NumBits >= 0 && NumBits <= int64(SerializedHologramData.Num()) * 8; }

	/** The one that the call has beside this message. The server takes that. */
	UPROPERTY()
	FNetConstructionID ConstructionID;
	UPROPERTY()
	TSubclassOf<UQPRecipe> Recipe;
	/** What the new building replaces, or null. The server asks its own preview: a reference means nothing for a building without an actor. */
	UPROPERTY()
	TObjectPtr<AActor> UpgradeActor;
	/** What AQPHologram::SerializeConstructMessage wrote. Empty from the host's own player, whose preview is the server's. */
	UPROPERTY()
	TArray<uint8> SerializedHologramData;
	UPROPERTY()
	int64 NumBits = 0;
};

/**
 * Writes references to previews by their names within their tree: the server has a tree of its own, with the same names.
 *
 * Everything else passes unchanged. Wrap it around the archive that the preview at the root of the tree is written to or read from.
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
