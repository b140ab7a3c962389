#pragma once

#include "Components/BoxComponent.h"
#include "Equipment/QPChainsawableInterface.h"
#include "GameFramework/Actor.h"
#include "SampleContent.h"
#include "TestStump.generated.h"

/** An actor that a chainsaw can cut into 7 pieces of wood. */
UCLASS()
class ATestStump : public AActor, public IQPChainsawableInterface
{
	GENERATED_BODY()
public:
	ATestStump()
	{
		bReplicates = true;
		bAlwaysRelevant = true;
		UBoxComponent* const box = CreateDefaultSubobject<UBoxComponent>(TEXT("Box"));
		box->InitBoxExtent(FVector(50));
		box->SetCollisionProfileName(TEXT("BlockAll"));
		RootComponent = box;
	}
	bool IsChainsawable_Implementation() const override { return true; }
	FInventoryStack GetActorChainsawReturn_Implementation() const override
	{
		return FInventoryStack(7, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood")));
	}
};
