#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableHubTerminal.generated.h"

class AQPBuildableTradingPost;

/** Terminal where players pay for milestones. Built together with a trading post. */
UCLASS()
class VARNHOLT_API AQPBuildableHubTerminal : public AQPBuildable
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	AQPBuildableTradingPost* GetTradingPost() const { return mTradingPost; }
	void SetTradingPost(AQPBuildableTradingPost* tradingPost) { mTradingPost = tradingPost; }

private:
	UPROPERTY()
	TObjectPtr<AQPBuildableTradingPost> mTradingPost;
};
