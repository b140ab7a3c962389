#pragma once

#include "Engine/DataAsset.h"
#include "Engine/DeveloperSettings.h"
#include "GameplayTagContainer.h"
#include "Player/QPDisabledInputGate.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOnboardingStep.generated.h"

/** Onboarding steps as stored in older saves. */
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
	/** Used for steps that are newer than this enum, so they have no value of their own. */
	ITS_DEPRECATED,
};

/** One of the first things that a new player learns. Each step is an asset in the game's `Content` folder. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPOnboardingStep : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** Loads and returns all step assets, unsorted. */
	static TArray<UQPOnboardingStep*> GetAllOnboardingStepAssets();

	/** Steps are ordered by priority, lowest first. */
	bool operator<(const UQPOnboardingStep& other) const { return mPriority < other.mPriority; }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText Title;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FText> Objectives;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FText> Hints;
	/** Position of this step in the onboarding, starting at 0. -1 for a step with mExcludeFromOnboarding. Set when a world begins. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mIndex = -1.f;
	/** True if the step is never started automatically after another one. */
	UPROPERTY(EditDefaultsOnly)
	bool mExcludeFromOnboarding = false;
	UPROPERTY(EditDefaultsOnly)
	float mPriority = 0.f;
	/** Input that is disabled while this step is the current one. */
	UPROPERTY(EditDefaultsOnly)
	FDisabledInputGate mDisabledInputGate;
	UPROPERTY(EditDefaultsOnly)
	EIntroTutorialSteps LegacyID = EIntroTutorialSteps::ITS_DEPRECATED;
};

/** Lists the assets of the onboarding steps by gameplay tag, because the code refers to each step by its tag. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOnboardingSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOnboardingSettings* Get() { return GetDefault<UQPOnboardingSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TMap<FGameplayTag, TSoftObjectPtr<UQPOnboardingStep>> mOnboardingStepMapping;
};
