#pragma once

#include "Components/BoxComponent.h"
#include "GameFramework/Actor.h"
#include "Ferry.generated.h"

/** Carries characters that stand on it, on the server and on all clients. */
UCLASS()
class AFerry : public AActor
{
	GENERATED_BODY()

public:
	explicit AFerry(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer)
	{
		UBoxComponent* const deck = CreateDefaultSubobject<UBoxComponent>(TEXT("Deck"));
		deck->InitBoxExtent(FVector(1000, 1000, 50));
		deck->SetCollisionProfileName(TEXT("BlockAll"));
		RootComponent = deck;
		bReplicates = true;
		bReplicateMovement = true;
		bAlwaysRelevant = true;
	}
};
