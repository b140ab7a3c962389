#pragma once

#include "GameFramework/Info.h"
#include "ExponentialHeightFog.generated.h"

class UExponentialHeightFogComponent;

/** The fog of a level. It may be moved at any time: its height is the fog's. */
UCLASS()
class ENGINE_API AExponentialHeightFog : public AInfo
{
	GENERATED_BODY()

public:
	explicit AExponentialHeightFog(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UExponentialHeightFogComponent* GetComponent() const { return Component; }

private:
	UPROPERTY()
	TObjectPtr<UExponentialHeightFogComponent> Component;
};
