#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPTradingPostIntegratedBuildable.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPTradingPostIntegratedBuildable : public UInterface
{
	GENERATED_BODY()
};

/** A building that is part of the trading post. Its look can depend on the level of the trading post. */
class VARNHOLT_API IQPTradingPostIntegratedBuildable
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	void UpdateBuildableVisibility(bool isVisible, bool isTutorialComplete);
	virtual void UpdateBuildableVisibility_Implementation(bool isVisible, bool isTutorialComplete) {}
};
