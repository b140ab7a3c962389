#include "Environment/QPSkySphere.h"

#include "Components/DirectionalLightComponent.h"
#include "Components/SceneCaptureComponent2D.h"
#include "Components/SkyLightComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/DirectionalLight.h"
#include "Engine/SkyLight.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Engine/World.h"
#include "Environment/QPAtmosphereUpdater.h"
#include "Environment/QPRainOcclusionActor.h"
#include "Environment/QPSkySettings.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Net/Replication.h"

static void SetWithoutKeys(FRuntimeCurveLinearColor& curve, const FLinearColor& color)
{
	curve.ColorCurves[0].SetDefaultValue(color.R);
	curve.ColorCurves[1].SetDefaultValue(color.G);
	curve.ColorCurves[2].SetDefaultValue(color.B);
	curve.ColorCurves[3].SetDefaultValue(color.A);
}

AQPSkySphere::AQPSkySphere()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickGroup = TG_EndPhysics;
	// Replicated to all players, wherever they are.
	bReplicates = true;
	bAlwaysRelevant = true;
	NetDormancy = DORM_DormantAll;

	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	mSkyMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("SkySphere"));
	mSkyMeshComponent->SetupAttachment(RootComponent);
	mSkyMeshComponent->SetRelativeScale3D(FVector(500000.));
	mSkyMeshComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);

	mRainOcclusionSceneCapture2DComponent = CreateDefaultSubobject<USceneCaptureComponent2D>(TEXT("OcclusionSceneCapture"));
	mRainOcclusionSceneCapture2DComponent->SetupAttachment(RootComponent);
	mRainOcclusionSceneCapture2DComponent->SetMobility(EComponentMobility::Movable);
	mRainOcclusionSceneCapture2DComponent->SetRelativeRotation(FRotator(-90, 0, 0));
	mRainOcclusionSceneCapture2DComponent->ProjectionType = ECameraProjectionMode::Orthographic;
	mRainOcclusionSceneCapture2DComponent->CaptureSource = SCS_SceneDepth;
	mRainOcclusionSceneCapture2DComponent->bCaptureEveryFrame = false;
	mRainOcclusionSceneCapture2DComponent->bCaptureOnMovement = false;
	mRainOcclusionSceneCapture2DComponent->ProfilingEventName = TEXT("OcclusionSceneCapture");
	mRainOcclusionSceneCapture2DComponent->OrthoWidth = mRainCaptureDistance;

	mSunIntensity.EditorCurveData.SetDefaultValue(4.f);
	SetWithoutKeys(mOcclusionTintColor, FLinearColor::Black);
	SetWithoutKeys(mSkyLightColor, FLinearColor::White);
}

void AQPSkySphere::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPSkySphere, mCurrentSelectedWeather, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPSkySphere::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	mSkyMeshComponent->SetStaticMesh(mDefaultMesh);
	UpdateMaterial(true);
}

void AQPSkySphere::BeginPlay()
{
	Super::BeginPlay();
	mCachedTimeOfDaySubSystem = AQPTimeOfDaySubsystem::Get(this);
	CalculateDominantLight();
	for (ADirectionalLight* const light : {mSunLight.Get(), mMoonLight.Get()})
	{
		if (IsValid(light) && light != mCurrentLight)
		{
			light->GetLightComponent()->SetCastShadows(false);
		}
	}
	if (IsValid(mSunLight))
	{
		mSunLight->SetActorRotation(mSunOriginRotation);
	}
	BeginWeather();
	// The occlusion actor keeps rain out of buildings. A dedicated server needs none, because it shows no rain.
	if (mDefaultRainOcclusionActorClass && GetNetMode() != NM_DedicatedServer)
	{
		mRainOcclusionActor = GetWorld()->SpawnActor<AQPRainOcclusionActor>(mDefaultRainOcclusionActorClass);
	}
	mRainOcclusionSceneCapture2DComponent->TextureTarget = mRainOcclusionRT;
	UpdateOcclusionDistance();
	mRainOcclusionSceneCapture2DComponent->CaptureScene();
}

void AQPSkySphere::Tick(float dt)
{
	Super::Tick(dt);
	if (CanUpdate())
	{
		UpdateLightRotation();
		UpdateCurvesFromTime();
		CalculateDominantLight();
		if (GetCurrentWeatherState().bRequiresOcclusionRenderTarget)
		{
			mRainOcclusionSceneCapture2DComponent->CaptureScene();
		}
	}
	UpdateWeather();
}

void AQPSkySphere::UpdateOcclusionDistance()
{
	UMaterialParameterCollectionInstance* const parameters =
		mRainOcclusionMaterialParameterCollection
			? GetWorld()->GetParameterCollectionInstance(mRainOcclusionMaterialParameterCollection)
			: nullptr;
	if (parameters)
	{
		parameters->SetScalarParameterValue(TEXT("RTOcclusionDistance"), mRainCaptureDistance);
		mRainOcclusionSceneCapture2DComponent->OrthoWidth = mRainCaptureDistance;
	}
}

// Sun and moon

void AQPSkySphere::GetSkySphereSettings(float hour, FSkySphereSettings& out_settings) const
{
	out_settings.SunLightColor = GetColorCurveValue(mSunLightColorCurve, hour);
	out_settings.SunIntensity = GetFloatCurveValue(mSunIntensity, hour);
	out_settings.MoonLightColor = GetColorCurveValue(mMoonLightColorCurve, hour);
	out_settings.MoonIntensity = GetFloatCurveValue(mMoonIntensity, hour);
	out_settings.OverrideSunLightColor = out_settings.OverrideSunIntensity = true;
	out_settings.OverrideMoonLightColor = out_settings.OverrideMoonIntensity = true;
}

void AQPSkySphere::ApplySkySphereSettings_Implementation(const FSkySphereSettings& settings)
{
	const auto apply = [](const ADirectionalLight* light, const FLinearColor& color, float intensity)
	{
		if (IsValid(light))
		{
			light->GetLightComponent()->SetLightColor(color, true);
			light->GetLightComponent()->SetIntensity(intensity);
		}
	};
	apply(mSunLight, settings.SunLightColor, settings.SunIntensity);
	apply(mMoonLight, settings.MoonLightColor, settings.MoonIntensity);
}

FRotator AQPSkySphere::CalculateLightRotation(
	FRotator OriginalRotation, FRotator RotationAxis, const FRuntimeFloatCurve& LightRotationCurve) const
{
	const float hour = mCachedTimeOfDaySubSystem ? mCachedTimeOfDaySubSystem->GetTimeOfDayHours() : 0.f;
	const FQuat origin = OriginalRotation.Quaternion();
	const FQuat axis = origin.UnrotateVector(RotationAxis.Vector()).ToOrientationQuat();
	const FQuat turn = FRotator(-GetFloatCurveValue(LightRotationCurve, hour), 0, 0).Quaternion();
	return origin.RotateVector((turn * axis).GetForwardVector()).Rotation();
}

void AQPSkySphere::UpdateLightRotation()
{
	mSunLight->SetActorRotation(CalculateLightRotation(mSunOriginRotation, mSunRotationAxis, mSunRotationPitch));
	mMoonLight->SetActorRotation(CalculateLightRotation(mMoonOriginRotation, mMoonRotationAxis, mMoonRotationPitch));
}

void AQPSkySphere::UpdateCurvesFromTime()
{
	const float hour = mCachedTimeOfDaySubSystem->GetTimeOfDayHours();
	USkyLightComponent& light = *mSkyLight->GetLightComponent();
	light.SetLightColor(GetColorCurveValue(mSkyLightColor, hour));
	light.SetOcclusionTint(GetColorCurveValue(mOcclusionTintColor, hour).ToFColor(true));
}

void AQPSkySphere::CalculateDominantLight()
{
	if (!IsValid(mSunLight) || !IsValid(mMoonLight))
	{
		return;
	}
	const bool isNight = mMoonLight->GetLightComponent()->Intensity > mSunLight->GetLightComponent()->Intensity;
	ADirectionalLight* const dominant = isNight ? mMoonLight : mSunLight;
	if (dominant != mCurrentLight)
	{
		UpdateDominantLight(dominant);
	}
}

void AQPSkySphere::UpdateDominantLight(ADirectionalLight* light)
{
	if (!IsValid(light))
	{
		return;
	}
	if (IsValid(mCurrentLight))
	{
		mCurrentLight->GetLightComponent()->SetCastShadows(false);
	}
	light->GetLightComponent()->SetCastShadows(true);
	mCurrentLight = light;
	SetActorTickInterval(light == mMoonLight ? mNightTickRate : mDayTickRate);
}

bool AQPSkySphere::CanUpdate()
{
	if (!mCanUpdate)
	{
		mCachedTimeOfDaySubSystem = AQPTimeOfDaySubsystem::Get(this);
		mCanUpdate = CanUpdatePreview() && IsValid(mCachedTimeOfDaySubSystem);
	}
	return mCanUpdate;
}

bool AQPSkySphere::CanUpdatePreview() const
{
	return IsValid(mSunLight) && IsValid(mMoonLight) && IsValid(mSkyLight) && IsValid(mClouds);
}

void AQPSkySphere::UpdatePreview()
{
	mCachedTimeOfDaySubSystem = AQPTimeOfDaySubsystem::Get(this);
	if (CanUpdatePreview() && IsValid(mCachedTimeOfDaySubSystem))
	{
		UpdateLightRotation();
		UpdateCurvesFromTime();
		CalculateDominantLight();
	}
}

void AQPSkySphere::UpdateMaterial(bool bWithVolumetricClouds)
{
	mSkyMeshComponent->SetMaterial(0, bWithVolumetricClouds ? mDefaultMaterial : mDefaultLowSpecMaterial);
}

static UDirectionalLightComponent* GetDirectionalLight(const ADirectionalLight* light)
{
	return IsValid(light) ? Cast<UDirectionalLightComponent>(light->GetLightComponent()) : nullptr;
}

void AQPSkySphere::SetCloudShadowIntensity(float NewValue)
{
	for (const ADirectionalLight* const actor : {mMoonLight.Get(), mSunLight.Get()})
	{
		if (UDirectionalLightComponent* const light = GetDirectionalLight(actor))
		{
			light->CloudShadowStrength = NewValue;
		}
	}
}

float AQPSkySphere::GetCloudShadowIntensity() const
{
	const UDirectionalLightComponent* const light = GetDirectionalLight(mMoonLight);
	return light ? light->CloudShadowStrength : 0.f;
}

void AQPSkySphere::SetDirectionalLightIntensityMultiplierOverride(float multiplier)
{
	if (UQPAtmosphereUpdater* const updater = UQPAtmosphereUpdater::AtmosphereUpdaterStatic)
	{
		updater->mDirectionalLightIntensityMultiplier = FMath::Clamp(multiplier, 0.f, 1.f);
	}
}

float AQPSkySphere::GetDirectionalLightIntensityMultiplierOverride()
{
	const UQPAtmosphereUpdater* const updater = UQPAtmosphereUpdater::AtmosphereUpdaterStatic;
	return updater ? updater->mDirectionalLightIntensityMultiplier : 1.f;
}
