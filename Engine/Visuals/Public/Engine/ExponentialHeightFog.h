#pragma once

#include "GameFramework/Info.h"
#include "ExponentialHeightFog.generated.h"

class UExponentialHeightFogComponent;

/** The fog of a level. Its location can be changed at any time and sets the height of the fog. */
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
