#pragma once

#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "QPPoolSettings.generated.h"

class IConsoleVariable;
class UQPPoolableProxyComponentBase;
class UStaticMesh;

/** What the components of a pool are. */
UENUM(BlueprintType)
enum class EPoolType : uint8
{
	EPT_Undefined,
	EPT_StaticMesh,
	/** One component that draws all places at once. */
	EPT_InstanceMesh,
	EPT_Light,
	/** Not supported. */
	EPT_Component
};

/**
 * One kind of light or mesh that many buildings have and that only the nearest ones show, by means of a few shared components.
 *
 * Its number, its range and its quality may each follow a console variable, which the graphics settings move.
 */
USTRUCT()
struct VARNHOLT_API FQPPoolType
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	EPoolType Type = EPoolType::EPT_Undefined;
	/** Components of exactly this class in a decoration template stand for this kind. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPPoolableProxyComponentBase> mProxyComponent;
	/** How many components there are to begin with. */
	UPROPERTY(EditAnywhere)
	int32 Count = 0;
	/** Nothing farther away is shown. */
	UPROPERTY(EditAnywhere)
	float RelevanceDistance = 0.f;
	/** It reaches down to the ground, and looks for it. */
	UPROPERTY(EditAnywhere)
	bool bAdjustHeight = false;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mVisual_Mesh;
	/** All places in range are shown, however many. */
	UPROPERTY(EditAnywhere)
	bool bVisual_Instanced = false;

	// Each with the name of its variable, or none; what was read from it last; and whether that was a change.

	UPROPERTY(EditAnywhere)
	FString mCVarCountScalabilityString;
	IConsoleVariable* CountVariable = nullptr;
	UPROPERTY(EditAnywhere)
	int32 mCachedCountScalabilityValue = 0;
	bool HasCountChanged = false;

	UPROPERTY(EditAnywhere)
	FString mCVarRelevancyScalabilityString;
	IConsoleVariable* RelevancyVariable = nullptr;
	/** Multiplies the range. */
	UPROPERTY(EditAnywhere)
	float mCachedRelevancyScaleScalabilityValue = 0.f;
	bool HasRelevancyChanged = false;

	UPROPERTY(EditAnywhere)
	FString mCvarQualityScalabilityString;
	IConsoleVariable* QualityVariable = nullptr;
	UPROPERTY(EditAnywhere)
	int32 mCachedQualityScalabilityValue = 0;
	bool HasQualityChanged = false;
};

/** The kinds of pooled lights and meshes. A change counts from the next map on. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPPoolSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static TArray<FQPPoolType> GetPoolTypes() { return GetDefault<UQPPoolSettings>()->PoolEntry; }

	UPROPERTY(EditAnywhere, Config)
	TArray<FQPPoolType> PoolEntry;
};
