#pragma once

#include "Common/QPSaveInterface.h"
#include "Curves/CurveFloat.h"
#include "Curves/CurveLinearColor.h"
#include "GameFramework/Actor.h"
#include "Math/Interval.h"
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
	/** Probability relative to the probabilities of the other entries. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mProbability = 1.f;
	/** Actor that shows the weather and plays its sounds; null for clear sky. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<AQPWeatherReaction> mWeatherBehaviour;
	/** Number of days that have to pass in the world before this weather can occur. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mWeatherStartupDelayDays = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bAllowedToRunInSequence = false;
	/** True if the weather needs the render target that shows where roofs keep the rain out. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bRequiresOcclusionRenderTarget = false;
	/** In seconds. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FFloatInterval mWeatherEffectDuration = FFloatInterval(120.f, 300.f);
};

/**
 * Sky of a level, set in its world settings. Moves sun and moon, and selects the weather.
 *
 * The server selects the weather for all players, and saves it. The atmosphere updater blends the light with the biomes around the player,
 * and passes the result to ApplySkySphereSettings().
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

	// Weather (QPSkyWeather.cpp)

	/** Selects the weather with this index in mWeatherStateList. Does nothing if the index is invalid. Server only. */
	UFUNCTION(BlueprintCallable)
	void SetWeatherState(int32 NewTypeID);
	/** Server only. Chooses another weather at random, makes it the current weather and returns it. */
	UFUNCTION(BlueprintCallable)
	FWeatherChanceEntry GetNewWeatherState();
	UFUNCTION(BlueprintPure)
	FWeatherChanceEntry GetCurrentWeatherState() const;
	UFUNCTION(BlueprintPure)
	int32 GetCurrentWeatherStateID() const { return mCurrentSelectedWeather; }
	UFUNCTION(BlueprintPure)
	static bool DoesWeatherEffectNeedOcclusion(const FWeatherChanceEntry& entry) { return entry.bRequiresOcclusionRenderTarget; }
	const TArray<FWeatherChanceEntry>& GetWeatherStates() const { return mWeatherStateList; }
	/** Server only. While locked, the weather does not change by itself. */
	void SetIsWeatherLocked(bool locked) { mIsWeatherLocked = locked; }
	bool IsWeatherLocked() const { return mIsWeatherLocked; }
	/** Returns the local actor that shows this weather; null if there is none. */
	AQPWeatherReaction* GetWeatherReaction(int32 state) const;

	UFUNCTION(BlueprintCallable)
	void UpdateOcclusionDistance();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void TryUpdateSceneCaptureLocation(bool bForce);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void UpdateGlobalMaterialCollection();

	/** Returns the settings of sun and moon for an hour of the day, without the changes that biomes make to them. */
	UFUNCTION(BlueprintCallable)
	void GetSkySphereSettings(float hour, FSkySphereSettings& out_settings) const;
	UFUNCTION(BlueprintNativeEvent)
	void ApplySkySphereSettings(const FSkySphereSettings& settings);
	virtual void ApplySkySphereSettings_Implementation(const FSkySphereSettings& settings);
	/** Rotation of a light at the current hour. */
	UFUNCTION(BlueprintCallable)
	FRotator CalculateLightRotation(
		FRotator OriginalRotation, FRotator RotationAxis, const FRuntimeFloatCurve& LightRotationCurve) const;
	UFUNCTION(BlueprintCallable)
	void UpdateLightRotation();
	UFUNCTION(BlueprintCallable)
	void UpdateCurvesFromTime();
	/** Selects the stronger one of sun and moon as the light that casts shadows. The other one casts none. */
	UFUNCTION(BlueprintCallable)
	void CalculateDominantLight();
	UFUNCTION(BlueprintCallable)
	void UpdateDominantLight(ADirectionalLight* light);
	/** Returns true once the lights, the clouds and the time of day subsystem exist. */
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
	/** For screenshots. Multiplies the light of sun and moon in all worlds by a value from 0 to 1. */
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
	/** Chooses at random how long the current weather lasts from now on. */
	void DrawWeatherDuration();

	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mDefaultMaterial;
	/** Sky material without volumetric clouds. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mDefaultLowSpecMaterial;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mDefaultMesh;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UStaticMeshComponent> mSkyMeshComponent;

	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_OnWeatherChanged)
	int32 mCurrentSelectedWeather = 0;
	/** One actor for each element of mWeatherStateList. Null until this weather occurs for the first time. */
	TArray<TWeakObjectPtr<AQPWeatherReaction>> mWeatherReactionActors;
	UPROPERTY(EditAnywhere)
	TArray<FWeatherChanceEntry> mWeatherStateList;
	/** Index of the weather that is used if the random selection finds none. */
	UPROPERTY(EditAnywhere)
	int32 mDefaultWeatherEntry = 0;
	UPROPERTY(EditAnywhere)
	FFloatInterval mWeatherChangeDelayTime;
	/** Time of the last weather change, in seconds since the world was loaded. */
	double mLastWeatherChangeTime = 0.;
	float mCurrentWeatherDuration = 0.f;
	FRandomStream mWeatherSeed;
	float mLastWeatherFraction = 0.f;
	bool mIsWeatherLocked = false;
	bool mHasLoadedWeather = false;
	/** On clients: true once the server has sent the current weather. */
	bool mKnowsWeather = false;
	/** Index of the weather that is shown locally; -1 before the first one. */
	int32 mShownWeather = INDEX_NONE;

	/** Captures, from above, the shapes that keep the rain out. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<USceneCaptureComponent2D> mRainOcclusionSceneCapture2DComponent;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UTextureRenderTarget2D> mRainOcclusionRT;
	/** Collection in which the parameter "RTOcclusionDistance" is set. */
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

	// Curves over the hours of the day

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

	/** The light that casts shadows: the sun or the moon. */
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
	/** Tick interval in seconds while the sun is the stronger light. */
	UPROPERTY(EditAnywhere)
	float mDayTickRate = 0.1f;
	/** Tick interval in seconds while the moon is the stronger light. */
	UPROPERTY(EditAnywhere)
	float mNightTickRate = 0.05f;
	UPROPERTY(Transient)
	TObjectPtr<AQPTimeOfDaySubsystem> mCachedTimeOfDaySubSystem;
	bool mCanUpdate = false;
};
