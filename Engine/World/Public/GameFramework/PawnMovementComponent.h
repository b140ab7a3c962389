#pragma once

#include "GameFramework/NavMovementComponent.h"
#include "PawnMovementComponent.generated.h"

class APawn;

/** Moves a pawn according to its collected movement input. */
UCLASS(Abstract)
class ENGINE_API UPawnMovementComponent : public UNavMovementComponent
{
	GENERATED_BODY()

public:
	virtual FVector ConsumeInputVector();
	bool IsMoveInputIgnored() const;
	void SetUpdatedComponent(USceneComponent* component) override;

protected:
	UPROPERTY(Transient)
	TObjectPtr<APawn> PawnOwner;
};
