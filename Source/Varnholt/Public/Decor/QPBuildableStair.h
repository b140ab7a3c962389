#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableStair.generated.h"

UENUM(BlueprintType)
enum class EBuildableStairDirection : uint8
{
	EBSD_Right,
	EBSD_Left,
	EBSD_Straight
};

UCLASS()
class VARNHOLT_API AQPBuildableStair : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableStair();

	/** Direction in which the stair turns. */
	UPROPERTY(EditDefaultsOnly)
	EBuildableStairDirection mStairDirection = EBuildableStairDirection::EBSD_Right;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mSize = 0.f;
};
