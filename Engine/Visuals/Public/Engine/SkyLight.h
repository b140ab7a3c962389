#pragma once

#include "GameFramework/Info.h"
#include "SkyLight.generated.h"

class USkyLightComponent;

UCLASS()
class ENGINE_API ASkyLight : public AInfo
{
	GENERATED_BODY()

public:
	explicit ASkyLight(const FObjectInitializer& initializer = FObjectInitializer::Get());

	USkyLightComponent* GetLightComponent() const { return LightComponent; }

private:
	UPROPERTY()
	TObjectPtr<USkyLightComponent> LightComponent;
};
