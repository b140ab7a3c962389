#include "BuildEffectMeshes.h"

#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSparseDataObject.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPBuildEffectSettings.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Components/SplineMeshComponent.h"
#include "Engine/World.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPFactorySettings.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "VarnholtLog.h"

/** Seconds after which a dismantled building is destroyed even if its effect has not ended */
static constexpr float LongestDismantleEffect = 10;

void AQPBuildable::PlayBuildEffects(AActor* instigator)
{
	if (RootComponent && RootComponent->IsVisible())
	{
		mBuildEffectInstignator = instigator;
	}
}

void AQPBuildable::PlayBuildEffectActor(AActor* instigator)
{
	PlayBuildEffects(instigator);
}

void AQPBuildable::AppearWithoutEffect()
{
	mBuildEffectInstignator = nullptr;
	if (mDecoratorClass)
	{
		RegisterWithBackgroundThread();
	}
	CallSetupInstances(false);
}

UQPMaterialEffect_Build* AQPBuildable::StartMaterialEffect(TSoftClassPtr<UQPMaterialEffect_Build> type, AActor* instigator)
{
	if (mActiveBuildEffect)
	{
		mActiveBuildEffect->Stop();
	}
	mActiveBuildEffect = UQPMaterialEffect_Build::Create(this, type, instigator, mBuiltWithRecipe, mBuildEffectSpeed);
	return mActiveBuildEffect;
}

void AQPBuildable::ExecutePlayBuildEffects()
{
	if (mIsPlayingBuildEffect)
	{
		return;
	}
	UQPMaterialEffect_Build* const effect =
		ShouldSkipBuildEffect() ? nullptr : StartMaterialEffect(GetBuildEffectTemplate(), mBuildEffectInstignator);
	if (!effect)
	{
		AppearWithoutEffect();
		return;
	}
	mIsPlayingBuildEffect = true;
	PlayConstructSound();
	CallSetupInstances(true);
	SetActorHiddenInGame(mHideOnBuildEffectStart);
	if (mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::UpdateItemStateViaHandle(mPoolHandles, false);
	}
	effect->mOnEffectEnded.AddUObject(this, &AQPBuildable::OnBuildEffectFinished);
	effect->RegisterComponent();
}

void AQPBuildable::ExecutePlayBuildActorEffects()
{
	if (mIsPlayingBuildEffect)
	{
		return;
	}
	AQPBuildEffectActor* const effect =
		ShouldSkipBuildEffect()
			? nullptr
			: AQPBuildableSubsystem::RequestBuildEffectActor(this,
				  mBuildableSparseDataCDO ? mBuildableSparseDataCDO->mSparseBuildEffectActorTemplate : nullptr,
				  GetActorTransform(), mBuildEffectInstignator, bForceBuildEffectSolo);
	if (!effect)
	{
		AppearWithoutEffect();
		return;
	}
	PlayConstructSound();
	CallSetupInstances(true);
	JoinBuildEffectActor(effect);
	SetActorHiddenInGame(true);
}

bool AQPBuildable::HandleBlueprintSpawnedBuildEffect(AQPBuildEffectActor* buildEffectActor)
{
	if (!ShouldConvertToLightweight())
	{
		CallSetupInstances(true);
	}
	mIsPlayingBlueprintBuildEffect = true;
	JoinBuildEffectActor(buildEffectActor);
	return true;
}

void AQPBuildable::JoinBuildEffectActor(AQPBuildEffectActor* effect)
{
	mIsPlayingBuildEffect = true;
	mBuildEffectActor = effect;
	effect->SetActor(this);
	effect->SetRecipe(mBuiltWithRecipe, this);
	effect->GetBind(GetClass()).AddUniqueDynamic(this, &AQPBuildable::OnBuildEffectActorFinished);
}

void AQPBuildable::OnBuildEffectFinished()
{
	DestroyBuildEffectProxyComponents();
	ShowAfterBuildEffect();
}

void AQPBuildable::OnBuildEffectActorFinished()
{
	mBuildEffectActor = nullptr;
	if (Exchange(mIsPlayingBlueprintBuildEffect, false) && !mIsHandedOver && ShouldConvertToLightweight())
	{
		mIsHandedOver = HandleLightweightAddition();
		if (mIsHandedOver)
		{
			return;
		}
	}
	mIsMultiSpawnedBuildable = false;
	ShowAfterBuildEffect();
}

void AQPBuildable::ShowAfterBuildEffect()
{
	mIsPlayingBuildEffect = false;
	if (mIsDismantled)
	{
		return;
	}
	mActiveBuildEffect = nullptr;
	mBuildEffectInstignator = nullptr;
	SetActorHiddenInGame(false);
	ToggleInstanceVisibility(true);
	if (mIsLookedAtForDismantle)
	{
		TogglePendingDismantleMaterial(true);
	}
	K2_OnBuildEffectFinished();
	if (mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::UpdateItemStateViaHandle(mPoolHandles, true);
	}
	else if (mDecoratorClass && !mIsDismantled)
	{
		RegisterWithBackgroundThread();
	}
	ApplyMeshPrimitiveData(mCustomizationData);
	FlushNetDormancy();
}

TSoftClassPtr<UQPMaterialEffect_Build> AQPBuildable::GetBuildEffectTemplate_Implementation() const
{
	return UQPBuildEffectSettings::Get()->mDefaultBuildEffect;
}

TSoftClassPtr<UQPMaterialEffect_Build> AQPBuildable::GetDismantleEffectTemplate_Implementation() const
{
	return UQPBuildEffectSettings::Get()->mDefaultDismantleEffect;
}

void AQPBuildable::PlayDismantleEffects()
{
	SetActorEnableCollision(false);
	DisableComponentsSimulatePhysics();
	PlayDismantleSound();
	if (UQPMaterialEffect_Build* const effect = StartMaterialEffect(GetDismantleEffectTemplate(), nullptr))
	{
		SetActorHiddenInGame(false);
		effect->mOnEffectEnded.AddUObject(this, &AQPBuildable::OnDismantleEffectFinished);
		effect->RegisterComponent();
		SetLifeSpan(LongestDismantleEffect);
	}
	else
	{
		OnDismantleEffectFinished();
	}
}

void AQPBuildable::OnDismantleEffectFinished()
{
	SetActorHiddenInGame(true);
	// Destroys the actor only after an effect. Otherwise, the timer from TurnOffAndDestroy does it.
	if (Exchange(mActiveBuildEffect, nullptr) && HasAuthority())
	{
		Destroy();
	}
}

TArray<UStaticMeshComponent*> AQPBuildable::CreateBuildEffectProxyComponents()
{
	TArray<UStaticMeshComponent*> components;
	if (const IQPSplineBuildableInterface* const spline = Cast<IQPSplineBuildableInterface>(this))
	{
		for (USplineMeshComponent* const segment : CreateSplineSegments(*spline, this))
		{
			segment->RegisterComponent();
			components.Add(segment);
		}
		return components;
	}
	const auto add = [&](UStaticMeshComponent* component, const FTransform& transform)
	{
		component->SetWorldTransform(transform);
		component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		component->RegisterComponent();
		mProxyBuildEffectComponents.Add(component);
	};
	// Collects the meshes before the loop, because the loop adds new components to the building.
	TArray<UQPColoredInstanceMeshProxy*> meshes;
	GetComponents(meshes);
	for (const UQPColoredInstanceMeshProxy* const mesh : meshes)
	{
		if (mesh->GetStaticMesh() && !mesh->ShouldCreateRenderState())
		{
			UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(this);
			component->SetStaticMesh(mesh->GetStaticMesh());
			add(component, mesh->GetComponentTransform());
		}
	}
	if (DoesContainLightweightInstances_Native())
	{
		TArray<FInstanceData> instances = IProxmeshInterface::Execute_GetActorLightweightInstanceData(this);
		if (const UQPFactoryLegsComponent* const legs = FindComponentByClass<UQPFactoryLegsComponent>())
		{
			legs->CreateLegInstances(instances);
		}
		for (const FInstanceData& instance : instances)
		{
			add(instance.CreateStaticMeshComponent(this), instance.RelativeTransform * GetActorTransform());
		}
	}
	return TArray<UStaticMeshComponent*>(mProxyBuildEffectComponents);
}

void AQPBuildable::DestroyBuildEffectProxyComponents()
{
	for (UStaticMeshComponent* const component : mProxyBuildEffectComponents)
	{
		if (IsValid(component))
		{
			component->DestroyComponent();
		}
	}
	mProxyBuildEffectComponents.Empty();
}

void AQPBuildable::SetBuildableHiddenInGame(bool hidden)
{
	if (!HasActorBegunPlay())
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildable::SetBuildableHiddenInGame called for Buildable '%s' before it BeginPlay!"),
			*GetFullName());
		return;
	}
	SetActorHiddenInGame(hidden);
	SetActorEnableCollision(!hidden);
	if (mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::UpdateItemStateViaHandle(mPoolHandles, !hidden && GetPoolHandleInitialState());
	}
	ToggleInstanceVisibility(!hidden);
}

static void PlaySound(UAkAudioEvent* sound, AActor* building)
{
	if (sound)
	{
		UAkGameplayStatics::PostAkEvent(sound, building);
	}
}

void AQPBuildable::PlayConstructSound_Implementation()
{
	PlaySound(UQPFactorySettings::GetRandomConstructionSound(), this);
}

void AQPBuildable::PlayDismantleSound_Implementation()
{
	PlaySound(UQPFactorySettings::GetRandomDismantleSound(), this);
}
