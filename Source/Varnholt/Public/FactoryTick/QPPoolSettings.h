#pragma once

#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "QPPoolSettings.generated.h"

class IConsoleVariable;
class UQPPoolableProxyComponentBase;
class UStaticMesh;

/** Type of the components in a pool. */
UENUM(BlueprintType)
enum class EPoolType : uint8
{
	EPT_Undefined,
	EPT_StaticMesh,
	/** A single component, which draws the mesh at all places where it is needed. */
	EPT_InstanceMesh,
	EPT_Light,
	/** Other components. This type is not supported. */
	EPT_Component
};

/**
 * A kind of light or mesh that many buildings have. Only the buildings nearest to the player show it, with shared components.
 *
 * Graphics settings can change the number of components, the range and the quality through console variables.
 */
USTRUCT()
struct VARNHOLT_API FQPPoolType
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	EPoolType Type = EPoolType::EPT_Undefined;
	/** Decoration templates contain components of exactly this class where a light or mesh of this pool type should appear. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPPoolableProxyComponentBase> mProxyComponent;
	/** Number of components in the pool, unless a console variable changes it. */
	UPROPERTY(EditAnywhere)
	int32 Count = 0;
	/** Maximum distance from the player at which lights or meshes of this type are shown, in cm. */
	UPROPERTY(EditAnywhere)
	float RelevanceDistance = 0.f;
	/** True if the range of the light or the length of the mesh is adjusted so that it reaches the ground. */
	UPROPERTY(EditAnywhere)
	bool bAdjustHeight = false;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mVisual_Mesh;
	/** True if all lights or meshes in range are shown. If false, only the nearest `Count` are shown. */
	UPROPERTY(EditAnywhere)
	bool bVisual_Instanced = false;

	// Console variables that can change the count, range and quality. Their names may be empty.

	UPROPERTY(EditAnywhere)
	FString mCVarCountScalabilityString;
	IConsoleVariable* CountVariable = nullptr;
	UPROPERTY(EditAnywhere)
	int32 mCachedCountScalabilityValue = 0;
	bool HasCountChanged = false;

	UPROPERTY(EditAnywhere)
	FString mCVarRelevancyScalabilityString;
	IConsoleVariable* RelevancyVariable = nullptr;
	/** Factor for RelevanceDistance. Copied from the console variable if there is one. Otherwise, 0 is replaced with 1. */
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

/** Kinds of pooled lights and meshes. Changes of these settings take effect when the next map is loaded. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPPoolSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static TArray<FQPPoolType> GetPoolTypes() { return GetDefault<UQPPoolSettings>()->PoolEntry; }

	UPROPERTY(EditAnywhere, Config)
	TArray<FQPPoolType> PoolEntry;
};
