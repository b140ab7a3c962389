#pragma once

#include "Containers/Map.h"
#include "Map/QPActorRepresentation.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "Templates/SubclassOf.h"
#include "QPRadarTowerRepresentation.generated.h"

class UQPItemDescriptor;
enum class EScannableActorType : uint8;

/** Number of objects of one kind that a radar tower has found. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FScanObjectPair : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemDescriptor;
	UPROPERTY(BlueprintReadOnly)
	int32 NumActorsFound = 0;
};

USTRUCT()
struct VARNHOLT_API FScanObjectPairArray : public FFastArraySerializer
{
	GENERATED_BODY()

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	/** One entry for each kind of object. */
	UPROPERTY()
	TArray<FScanObjectPair> Items;
};

template <>
struct TStructOpsTypeTraits<FScanObjectPairArray> : TStructOpsTypeTraitsBase2<FScanObjectPairArray>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

/** A radar tower on map and compass, with a list of the objects that it has found. */
UCLASS()
class VARNHOLT_API UQPRadarTowerRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	void SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info) override;

	/** Server only. */
	void UpdateScannedActors(const TMap<TSubclassOf<UQPItemDescriptor>, int32>& counts);

	// These functions append their results to the array.

	UFUNCTION(BlueprintPure)
	void GetFoundFauna(TArray<TSubclassOf<UQPItemDescriptor>>& out_fauna) const;
	UFUNCTION(BlueprintPure)
	void GetFoundFlora(TArray<TSubclassOf<UQPItemDescriptor>>& out_flora) const;
	UFUNCTION(BlueprintPure)
	void GetFoundWeakSignals(TArray<FScanObjectPair>& out_weakSignals) const;

private:
	void GetFound(EScannableActorType type, TArray<TSubclassOf<UQPItemDescriptor>>& out_kinds) const;

	UPROPERTY()
	FScanObjectPairArray mFoundActors;
};
