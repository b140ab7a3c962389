#pragma once

#include "Engine/DataAsset.h"
#include "Engine/DeveloperSettings.h"
#include "GameplayTagContainer.h"
#include "Player/QPDisabledInputGate.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOnboardingStep.generated.h"

/** The steps of older saves. */
UENUM(BlueprintType)
enum class EIntroTutorialSteps : uint8
{
	ITS_NONE,
	ITS_INTRO,
	ITS_DISMANTLE_POD,
	ITS_OPEN_CODEX,
	ITS_STUN_SPEAR,
	ITS_IRON_ORE,
	ITS_HUB,
	ITS_HUB_LVL1,
	ITS_HUB_LVL1_5,
	ITS_HUB_LVL2,
	ITS_HUB_LVL3,
	ITS_HUB_LVL4,
	ITS_HUB_LVL5,
	ITS_DONE,
	/** Not from an older save. */
	ITS_DEPRECATED,
};

/** One of the first things that a new player learns. Content makes an asset for each. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPOnboardingStep : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** All of the content, loaded, in no order. */
	static TArray<UQPOnboardingStep*> GetAllOnboardingStepAssets();

	/** Steps come by priority, lower ones first. */
	bool operator<(const UQPOnboardingStep& other) const { return mPriority < other.mPriority; }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText Title;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FText> Objectives;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FText> Hints;
	/** Among those that are not excluded, counted when a world begins. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mIndex = -1.f;
	/** Never comes by itself. */
	UPROPERTY(EditDefaultsOnly)
	bool mExcludeFromOnboarding = false;
	UPROPERTY(EditDefaultsOnly)
	float mPriority = 0.f;
	/** What players may not do yet while this step is the current one. */
	UPROPERTY(EditDefaultsOnly)
	FDisabledInputGate mDisabledInputGate;
	UPROPERTY(EditDefaultsOnly)
	EIntroTutorialSteps LegacyID = EIntroTutorialSteps::ITS_DEPRECATED;
};

/** Which step stands for what the game itself knows of. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOnboardingSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOnboardingSettings* Get() { return GetDefault<UQPOnboardingSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TMap<FGameplayTag, TSoftObjectPtr<UQPOnboardingStep>> mOnboardingStepMapping;
};
