#pragma once

#include "GameFramework/Volume.h"
#include "BlockingVolume.generated.h"

UCLASS()
class ENGINE_API ABlockingVolume : public AVolume
{
	GENERATED_BODY()

public:
	explicit ABlockingVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
