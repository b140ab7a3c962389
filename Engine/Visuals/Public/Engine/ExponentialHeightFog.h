#pragma once

#include "GameFramework/Info.h"
#include "ExponentialHeightFog.generated.h"

class UExponentialHeightFogComponent;

/** Fog of a level. The height of the fog is that of this actor, which may be moved at any time. */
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
