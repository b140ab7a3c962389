#pragma once

#include "Engine/Light.h"
#include "DirectionalLight.generated.h"

UCLASS()
class ENGINE_API ADirectionalLight : public ALight
{
	GENERATED_BODY()

public:
	explicit ADirectionalLight(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
