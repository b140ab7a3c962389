#pragma once

#include "GameFramework/Actor.h"
#include "PlayerStart.generated.h"

class UCapsuleComponent;

UCLASS(Blueprintable)
class ENGINE_API APlayerStart : public AActor
{
	GENERATED_BODY()

public:
	explicit APlayerStart(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UCapsuleComponent* GetCapsuleComponent() const { return CapsuleComponent; }

	UPROPERTY()
	FName PlayerStartTag;

private:
	UPROPERTY()
	TObjectPtr<UCapsuleComponent> CapsuleComponent;
};
