#pragma once

#include "Curves/CurveFloat.h"
#include "Curves/CurveLinearColor.h"
#include "GameFramework/Actor.h"
#include "Math/Interval.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "UObject/NoExportTypes.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPSkySphere.generated.h"

class AQPRainOcclusionActor;
class AQPTimeOfDaySubsystem;
class AQPWeatherReaction;
class ADirectionalLight;
class ASkyLight;
class UMaterialInterface;
class UMaterialParameterCollection;
class USceneCaptureComponent2D;
class UStaticMesh;
class UStaticMeshComponent;
class UTextureRenderTarget2D;
struct FSkySphereSettings;

/** One kind of weather. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FWeatherChanceEntry
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName EntryName;
	/** Beside that of the others. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mProbability = 1.f;
	/** What makes it seen and heard; null for clear skies. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<AQPWeatherReaction> mWeatherBehaviour;
	/** Days that have to pass first. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mWeatherStartupDelayDays = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bAllowedToRunInSequence = false;
	/** What keeps the rain off is drawn in each frame. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bRequiresOcclusionRenderTarget = false;
	/** Seconds. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FFloatInterval mWeatherEffectDuration = FFloatInterval(120.f, 300.f);
};

/**
 * The sky of a level, which its world settings name: it moves sun and moon, and chooses the weather.
 *
 * The server chooses; every machine, those who join later too, then shows the same weather. Saves keep it. The light of sun and moon comes
 * back from the atmosphere updater, blended with the biomes around the player.
 */
UCLASS()
class VARNHOLT_API AQPSkySphere : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPSkySphere();

	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void PostNetInit() override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override { mHasLoadedWeather = true; }

	// Weather (QPSkyWeather.cpp).

	/** Server. Nothing happens for a number that stands for none. */
	UFUNCTION(BlueprintCallable)
	void SetWeatherState(int32 NewTypeID);
	/** Server: chooses another one by chance. */
	UFUNCTION(BlueprintCallable)
	FWeatherChanceEntry GetNewWeatherState();
	UFUNCTION(BlueprintPure)
	FWeatherChanceEntry GetCurrentWeatherState() const;
	UFUNCTION(BlueprintPure)
	int32 GetCurrentWeatherStateID() const { return mCurrentSelectedWeather; }
	UFUNCTION(BlueprintPure)
	static bool DoesWeatherEffectNeedOcclusion(const FWeatherChanceEntry& entry) { return entry.bRequiresOcclusionRenderTarget; }
	const TArray<FWeatherChanceEntry>& GetWeatherStates() const { return mWeatherStateList; }
	/** Server: it only changes when somebody changes it. */
	void SetIsWeatherLocked(bool locked) { mIsWeatherLocked = locked; }
	bool IsWeatherLocked() const { return mIsWeatherLocked; }
	/** What acts out the weather of that number here; null while there is nothing. */
	AQPWeatherReaction* GetWeatherReaction(int32 state) const;

	UFUNCTION(BlueprintCallable)
	void UpdateOcclusionDistance();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void TryUpdateSceneCaptureLocation(bool bForce);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void UpdateGlobalMaterialCollection();

	// Sun and moon.

	/** What they are like at that hour, without the biomes. */
	UFUNCTION(BlueprintCallable)
	void GetSkySphereSettings(float hour, FSkySphereSettings& out_settings) const;
	UFUNCTION(BlueprintNativeEvent)
	void ApplySkySphereSettings(const FSkySphereSettings& settings);
	virtual void ApplySkySphereSettings_Implementation(const FSkySphereSettings& settings);
	/** Where a light of that course looks at this hour. */
	UFUNCTION(BlueprintCallable)
	FRotator CalculateLightRotation(
		FRotator OriginalRotation, FRotator RotationAxis, const FRuntimeFloatCurve& LightRotationCurve) const;
	UFUNCTION(BlueprintCallable)
	void UpdateLightRotation();
	UFUNCTION(BlueprintCallable)
	void UpdateCurvesFromTime();
	/** Only the stronger one casts shadows. */
	UFUNCTION(BlueprintCallable)
	void CalculateDominantLight();
	UFUNCTION(BlueprintCallable)
	void UpdateDominantLight(ADirectionalLight* light);
	/** Whether all that it moves is there. */
	UFUNCTION(BlueprintCallable)
	bool CanUpdate();
	UFUNCTION(BlueprintPure)
	bool CanUpdatePreview() const;
	UFUNCTION(BlueprintCallable)
	void UpdatePreview();

	UFUNCTION(BlueprintCallable)
	void UpdateMaterial(bool bWithVolumetricClouds);
	UFUNCTION(BlueprintCallable)
	void SetCloudShadowIntensity(float NewValue);
	UFUNCTION(BlueprintPure)
	float GetCloudShadowIntensity() const;
	/** For pictures: darkens sun and moon in all worlds, from 0 to 1. */
	UFUNCTION(BlueprintCallable)
	static void SetDirectionalLightIntensityMultiplierOverride(float multiplier);
	UFUNCTION(BlueprintPure)
	static float GetDirectionalLightIntensityMultiplierOverride();
	UFUNCTION(BlueprintPure)
	static FLinearColor GetColorCurveValue(const FRuntimeCurveLinearColor& curve, float time)
	{
		return curve.GetLinearColorValue(time);
	}
	UFUNCTION(BlueprintPure)
	static float GetFloatCurveValue(const FRuntimeFloatCurve& curve, float time) { return curve.GetRichCurveConst()->Eval(time); }

protected:
	UFUNCTION()
	void OnRep_OnWeatherChanged(int32 OldState);

private:
	void BeginWeather();
	void UpdateWeather();
	void ShowWeather();
	/** How long the present one lasts, from now on. */
	void DrawWeatherDuration();

	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mDefaultMaterial;
	/** Without clouds that have a volume. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mDefaultLowSpecMaterial;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mDefaultMesh;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UStaticMeshComponent> mSkyMeshComponent;

	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_OnWeatherChanged)
	int32 mCurrentSelectedWeather = 0;
	/** For each kind, once it has come. */
	TArray<TWeakObjectPtr<AQPWeatherReaction>> mWeatherReactionActors;
	UPROPERTY(EditAnywhere)
	TArray<FWeatherChanceEntry> mWeatherStateList;
	/** When chance finds none. */
	UPROPERTY(EditAnywhere)
	int32 mDefaultWeatherEntry = 0;
	UPROPERTY(EditAnywhere)
	FFloatInterval mWeatherChangeDelayTime;
	/** World time. */
	float mLastWeatherChangeTime = 0.f;
	float mCurrentWeatherDuration = 0.f;
	FRandomStream mWeatherSeed;
	float mLastWeatherFraction = 0.f;
	bool mIsWeatherLocked = false;
	bool mHasLoadedWeather = false;
	/** Client: the server has said what there is. */
	bool mKnowsWeather = false;
	/** What this machine shows; -1 before the first. */
	int32 mShownWeather = INDEX_NONE;

	/** Looks down on what keeps the rain off. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<USceneCaptureComponent2D> mRainOcclusionSceneCapture2DComponent;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UTextureRenderTarget2D> mRainOcclusionRT;
	/** Takes "RTOcclusionDistance". */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialParameterCollection> mRainOcclusionMaterialParameterCollection;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialParameterCollection> mTimeOfDayCollection;
	UPROPERTY()
	TObjectPtr<AQPRainOcclusionActor> mRainOcclusionActor;
	UPROPERTY(EditAnywhere)
	TSubclassOf<AQPRainOcclusionActor> mDefaultRainOcclusionActorClass;
	UPROPERTY(EditAnywhere)
	float mRainCaptureDistance = 10000.f;
	UPROPERTY(EditAnywhere)
	float mSceneCaptureGridSnap = 0.f;

	// Over the hours of the day.

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor mSunLightColorCurve;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve mSunIntensity;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve mSunRotationPitch;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor mMoonLightColorCurve;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve mMoonIntensity;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve mMoonRotationPitch;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor mOcclusionTintColor;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor mSkyLightColor;

	/** The one that casts shadows. */
	UPROPERTY(Transient)
	TObjectPtr<ADirectionalLight> mCurrentLight;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<ASkyLight> mSkyLight;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<ADirectionalLight> mSunLight;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<ADirectionalLight> mMoonLight;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<AActor> mClouds;
	UPROPERTY(EditAnywhere)
	FRotator mSunOriginRotation = FRotator(0, 45, 25);
	UPROPERTY(EditAnywhere)
	FRotator mMoonOriginRotation = FRotator(0, 45, 25);
	UPROPERTY(EditAnywhere)
	FRotator mSunRotationAxis = FRotator(55, 190, 0);
	UPROPERTY(EditAnywhere)
	FRotator mMoonRotationAxis = FRotator(55, 190, 0);
	/** Seconds between two looks at the sky, by the sun's light and by the moon's. */
	UPROPERTY(EditAnywhere)
	float mDayTickRate = 0.1f;
	UPROPERTY(EditAnywhere)
	float mNightTickRate = 0.05f;
	UPROPERTY(Transient)
	TObjectPtr<AQPTimeOfDaySubsystem> mCachedTimeOfDaySubSystem;
	bool mCanUpdate = false;
};
