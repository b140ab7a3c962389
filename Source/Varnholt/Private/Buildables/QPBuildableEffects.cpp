#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Components/StaticMeshComponent.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "ProxmeshManager.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

// How buildings appear.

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

void AQPBuildable::ExecutePlayBuildEffects()
{
	CallSetupInstances(false);
	OnBuildEffectFinished();
}

void AQPBuildable::ExecutePlayBuildActorEffects()
{
	CallSetupInstances(false);
	OnBuildEffectActorFinished();
}

bool AQPBuildable::HandleBlueprintSpawnedBuildEffect(AQPBuildEffectActor* buildEffectActor)
{
	return false;
}

void AQPBuildable::OnBuildEffectFinished()
{
	ShowAfterBuildEffect();
}

void AQPBuildable::OnBuildEffectActorFinished()
{
	ShowAfterBuildEffect();
}

void AQPBuildable::ShowAfterBuildEffect()
{
	mIsPlayingBuildEffect = false;
	mBuildEffectInstignator = nullptr;
	if (mIsLookedAtForDismantle)
	{
		TogglePendingDismantleMaterial(true);
	}
	K2_OnBuildEffectFinished();
	if (mDecoratorClass && !mIsDismantled)
	{
		RegisterWithBackgroundThread();
	}
	ToggleInstanceVisibility(true);
	ApplyMeshPrimitiveData(mCustomizationData);
	FlushNetDormancy();
}

TSoftClassPtr<UQPMaterialEffect_Build> AQPBuildable::GetBuildEffectTemplate_Implementation() const
{
	return nullptr;
}

TSoftClassPtr<UQPMaterialEffect_Build> AQPBuildable::GetDismantleEffectTemplate_Implementation() const
{
	return nullptr;
}

// How they go.

void AQPBuildable::PlayDismantleEffects()
{
	OnDismantleEffectFinished();
}

void AQPBuildable::OnDismantleEffectFinished()
{
	// The actor stays until everybody has heard of it, but nobody sees it or runs into it any more.
	SetActorHiddenInGame(true);
	SetActorEnableCollision(false);
}

// Meshes that stand in for them.

TArray<UStaticMeshComponent*> AQPBuildable::CreateBuildEffectProxyComponents()
{
	return {};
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
		FQPBackgroundThread::UpdateItemStateViaHandle(mPoolHandles, !hidden);
	}
	ToggleInstanceVisibility(!hidden);
}

void AQPBuildable::PlayConstructSound_Implementation() {}

void AQPBuildable::PlayDismantleSound_Implementation() {}
