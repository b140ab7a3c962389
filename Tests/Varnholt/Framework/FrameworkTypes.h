#pragma once

#include "Blueprint/UserWidget.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "FrameworkTypes.generated.h"

/** A menu that can get the keyboard focus. */
UCLASS(Blueprintable)
class UReachableWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UReachableWidget() { bIsFocusable = true; }
};

/** Records changes of its significance: a plus for each gain, a minus for each loss. */
UCLASS()
class ANoticedActor : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	ANoticedActor();

	void GainedSignificance_Implementation() override { News += TEXT("+"); }
	void LostSignificance_Implementation() override { News += TEXT("-"); }
	void GainedNetSignificance_Implementation() override { NetNews += TEXT("+"); }
	void LostNetSignificance_Implementation() override { NetNews += TEXT("-"); }
	void SetupForSignificance() override { IsSetUp = true; }
	float GetSignificanceRange() override { return Range; }

	FString News;
	FString NetNews;
	float Range = 0.f;
	bool IsSetUp = false;
};
