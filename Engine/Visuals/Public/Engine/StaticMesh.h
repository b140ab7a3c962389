#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "StaticMesh.generated.h"

class UBodySetup;

/** A shape without bones. */
UCLASS()
class ENGINE_API UStaticMesh : public UObject
{
	GENERATED_BODY()

public:
	/** Null without collision shapes. */
	UBodySetup* GetBodySetup() const { return BodySetup; }
	void SetBodySetup(UBodySetup* setup) { BodySetup = setup; }

private:
	UPROPERTY()
	TObjectPtr<UBodySetup> BodySetup;
};
