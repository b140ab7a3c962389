#pragma once

#include "GameFramework/Pawn.h"
#include "DefaultPawn.generated.h"

class USphereComponent;
class UStaticMeshComponent;

/** A flying sphere. Used for players if the game mode sets no other pawn. */
UCLASS(Config = Game, Blueprintable)
class ENGINE_API ADefaultPawn : public APawn
{
	GENERATED_BODY()

public:
	explicit ADefaultPawn(const FObjectInitializer& initializer = FObjectInitializer::Get());

	static const FName MovementComponentName;
	static const FName CollisionComponentName;

	UPawnMovementComponent* GetMovementComponent() const override { return MovementComponent; }
	USphereComponent* GetCollisionComponent() const { return CollisionComponent; }

protected:
	UPROPERTY()
	TObjectPtr<UPawnMovementComponent> MovementComponent;

private:
	UPROPERTY()
	TObjectPtr<USphereComponent> CollisionComponent;
};
