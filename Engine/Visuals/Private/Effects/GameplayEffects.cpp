#include "Components/DecalComponent.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "Kismet/GameplayStatics.h"
#include "Materials/MaterialInterface.h"
#include "NiagaraComponent.h"
#include "NiagaraFunctionLibrary.h"
#include "Particles/ParticleSystemComponent.h"
#include "SceneInterface.h"
#include "VisualRecords.h"

namespace
{
	UWorld* GetDrawnWorld(const UObject* context)
	{
		UWorld* const world =
			GEngine ? GEngine->GetWorldFromContextObject(context, EGetWorldErrorMode::LogAndReturnNull) : nullptr;
		return world && world->Scene->CanRender() ? world : nullptr;
	}

	/** Creates a component. Without a parent, the world settings own it, so that it is not garbage-collected. */
	template <typename T>
	T* MakeComponent(UWorld& world, const USceneComponent* parent)
	{
		AActor* const owner = parent && parent->GetOwner() ? parent->GetOwner() : world.GetWorldSettings();
		T* const component = NewObject<T>(owner);
		component->CreationMethod = EComponentCreationMethod::Instance;
		component->SetMobility(EComponentMobility::Movable);
		return component;
	}

	void Record(EVisualRecord kind, const USceneComponent* component, const UObject* asset, FName socket = NAME_None)
	{
		FVisualRecord record{kind};
		record.Object = component;
		record.Asset = asset;
		record.Transform = component->GetComponentTransform();
		record.Name = socket;
		VisualRecords::Add(MoveTemp(record));
	}

	void Start(UFXSystemComponent* component, UWorld* world, bool autoDestroy, bool autoActivate, FName socket = NAME_None)
	{
		component->SetAutoDestroy(autoDestroy);
		component->bAutoActivate = false;
		component->RegisterComponentWithWorld(world);
		Record(EVisualRecord::Effect, component, component->GetFXSystemAsset(), socket);
		if (autoActivate)
		{
			component->Activate(true);
		}
	}

	template <typename T, typename Asset>
	T* SpawnAt(const UObject* context, Asset* asset, void (T::*setAsset)(Asset*), const FTransform& transform, bool autoDestroy,
		bool autoActivate)
	{
		UWorld* const world = asset ? GetDrawnWorld(context) : nullptr;
		if (!world)
		{
			return nullptr;
		}
		T* const component = MakeComponent<T>(*world, nullptr);
		(component->*setAsset)(asset);
		component->SetWorldTransform(transform);
		Start(component, world, autoDestroy, autoActivate);
		return component;
	}

	template <typename T, typename Asset>
	T* SpawnOn(USceneComponent* parent, FName socket, Asset* asset, void (T::*setAsset)(Asset*), const FTransform& transform,
		EAttachLocation::Type locationType, bool autoDestroy, bool autoActivate)
	{
		UWorld* const world = asset && parent ? GetDrawnWorld(parent) : nullptr;
		if (!world)
		{
			return nullptr;
		}
		T* const component = MakeComponent<T>(*world, parent);
		(component->*setAsset)(asset);
		component->SetupAttachment(parent, socket);
		switch (locationType)
		{
		case EAttachLocation::KeepWorldPosition:
			component->SetWorldTransform(transform);
			break;
		case EAttachLocation::KeepRelativeOffset:
			component->SetRelativeTransform(transform);
			break;
		case EAttachLocation::SnapToTarget:
			// Uses the location and the rotation of the socket, but not its scale.
			component->SetRelativeTransform(FTransform::Identity);
			component->SetWorldScale3D(transform.GetScale3D());
			break;
		case EAttachLocation::SnapToTargetIncludingScale:
			component->SetRelativeTransform(FTransform::Identity);
			break;
		}
		Start(component, world, autoDestroy, autoActivate, socket);
		return component;
	}
}

UParticleSystemComponent* UGameplayStatics::SpawnEmitterAtLocation(const UObject* worldContext, UParticleSystem* emitterTemplate,
	FVector location, FRotator rotation, FVector scale, bool autoDestroy, EPSCPoolMethod, bool autoActivate)
{
	return SpawnAt<UParticleSystemComponent>(worldContext, emitterTemplate, &UParticleSystemComponent::SetTemplate,
		FTransform(rotation, location, scale), autoDestroy, autoActivate);
}

UParticleSystemComponent* UGameplayStatics::SpawnEmitterAttached(UParticleSystem* emitterTemplate,
	USceneComponent* attachToComponent, FName attachPointName, FVector location, FRotator rotation, FVector scale,
	EAttachLocation::Type locationType, bool autoDestroy, EPSCPoolMethod, bool autoActivate)
{
	return SpawnOn<UParticleSystemComponent>(attachToComponent, attachPointName, emitterTemplate,
		&UParticleSystemComponent::SetTemplate, FTransform(rotation, location, scale), locationType, autoDestroy, autoActivate);
}

UNiagaraComponent* UNiagaraFunctionLibrary::SpawnSystemAtLocation(const UObject* worldContext, UNiagaraSystem* system,
	FVector location, FRotator rotation, FVector scale, bool autoDestroy, bool autoActivate, ENCPoolMethod, bool)
{
	return SpawnAt<UNiagaraComponent>(
		worldContext, system, &UNiagaraComponent::SetAsset, FTransform(rotation, location, scale), autoDestroy, autoActivate);
}

UDecalComponent* UGameplayStatics::SpawnDecalAtLocation(const UObject* worldContext, UMaterialInterface* decalMaterial,
	FVector decalSize, FVector location, FRotator rotation, float lifeSpan)
{
	UWorld* const world = decalMaterial ? GetDrawnWorld(worldContext) : nullptr;
	if (!world)
	{
		return nullptr;
	}
	UDecalComponent* const decal = MakeComponent<UDecalComponent>(*world, nullptr);
	decal->DecalSize = decalSize;
	decal->SetDecalMaterial(decalMaterial);
	decal->SetWorldTransform(FTransform(rotation, location));
	decal->RegisterComponentWithWorld(world);
	decal->SetLifeSpan(lifeSpan);
	Record(EVisualRecord::Decal, decal, decalMaterial);
	return decal;
}
