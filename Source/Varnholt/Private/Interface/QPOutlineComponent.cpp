#include "Interface/QPOutlineComponent.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "Kismet/GameplayStatics.h"
#include "ProxmeshInterface.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "VarnholtLog.h"

/** Meshes with this tag never get an outline. */
static const FName HologramIgnore = TEXT("HologramIgnore");

/** Returns true if the mesh is drawn as an instance. Such meshes need a copy to show an outline. */
static bool IsDrawnAsInstance(const UMeshComponent& mesh)
{
	const UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(&mesh);
	return proxy && !proxy->ShouldBlockInstancing();
}

static void SetOutline(UPrimitiveComponent* component, EOutlineColor color)
{
	color == EOutlineColor::OC_NONE ? UQPBlueprintFunctionLibrary::HideOutline(component)
									: UQPBlueprintFunctionLibrary::ShowOutline(component, color);
}

UQPOutlineComponent::UQPOutlineComponent()
{
	PrimaryComponentTick.bCanEverTick = false;
}

UQPOutlineComponent* UQPOutlineComponent::Get(const UWorld* world)
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(UGameplayStatics::GetPlayerPawn(world, 0));
	return character ? character->GetOutline() : nullptr;
}

void UQPOutlineComponent::ShowOutlineFor(AQPCharacterPlayer* character, AActor* actor, EOutlineColor color)
{
	if (UQPOutlineComponent* const outlines = character ? character->GetOutline() : nullptr)
	{
		outlines->ShowOutline(actor, color);
	}
}

void UQPOutlineComponent::HideOutlineFor(AQPCharacterPlayer* character, AActor* actor)
{
	if (UQPOutlineComponent* const outlines = character ? character->GetOutline() : nullptr)
	{
		outlines->HideOutline(actor);
	}
}

bool UQPOutlineComponent::IsOwnedByLocalPlayer() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character && character->IsLocallyControlled();
}

void UQPOutlineComponent::ShowOutline(
	AActor* actorToOutline, EOutlineColor color, bool createDefaultProxies, bool onlyHighlightProxies)
{
	if (!IsOwnedByLocalPlayer())
	{
		return;
	}
	if (color == EOutlineColor::OC_NONE)
	{
		HideOutline(actorToOutline);
		return;
	}
	if (!IsValid(actorToOutline))
	{
		UE_LOG(LogGame, Error, TEXT("UQPOutlineComponent::ShowOutline - Trying to show outline for invalid actor."));
		return;
	}
	FActorOutlineState* state = GetOutlineStateForActor(actorToOutline);
	if (!state)
	{
		state = &mActorOutlineStates.AddDefaulted_GetRef();
		state->Actor = actorToOutline;
		if (createDefaultProxies)
		{
			CreateDefaultProxies(*state);
		}
		actorToOutline->OnDestroyed.AddUniqueDynamic(this, &UQPOutlineComponent::HideOutline);
	}
	if (state->OutlineColor != color || state->OnlyHighlightProxies != onlyHighlightProxies)
	{
		state->OutlineColor = color;
		state->OnlyHighlightProxies = onlyHighlightProxies;
		UpdateOutlineState(*state);
	}
}

void UQPOutlineComponent::HideOutline(AActor* actor)
{
	if (!IsValid(actor))
	{
		UE_LOG(LogGame, Error, TEXT("UQPOutlineComponent::HideOutline - Trying to hide outline for invalid actor."));
		return;
	}
	FActorOutlineState* const state = GetOutlineStateForActor(actor);
	if (!state)
	{
		return;
	}
	const auto destroy = [](auto& proxies)
	{
		for (const auto& [name, proxy] : proxies)
		{
			if (IsValid(proxy.Get()))
			{
				proxy->DestroyComponent();
			}
		}
		proxies.Empty();
	};
	destroy(state->OutlineProxies);
	destroy(state->InstancedOutlineProxies);
	state->OutlineColor = EOutlineColor::OC_NONE;
	UpdateOutlineState(*state);
	actor->OnDestroyed.RemoveAll(this);
	mActorOutlineStates.RemoveAtSwap(int32(state - mActorOutlineStates.GetData()));
}

void UQPOutlineComponent::UpdateOutlineState(FActorOutlineState& state)
{
	if (!IsValid(state.Actor.Get()))
	{
		return;
	}
	const EOutlineColor color = state.OutlineColor;
	const AQPBuildable* const buildable = Cast<AQPBuildable>(state.Actor.Get());
	if (AQPBuildEffectActor* const effect =
			buildable && buildable->IsPlayingBuildEffect() ? buildable->GetBuildEffectActor() : nullptr)
	{
		// A building with a running build effect gets no outline for dismantling. The effect itself shows that the building is selected.
		FBuildEffectEnded& ended = effect->GetBind(buildable->GetClass());
		const bool isDismantle = color == EOutlineColor::OC_DISMANTLE;
		effect->SetDismantle(isDismantle);
		if (isDismantle)
		{
			ended.AddUniqueDynamic(this, &UQPOutlineComponent::BuildEffectFinished);
			return;
		}
		ended.RemoveAll(this);
	}
	if (!state.OnlyHighlightProxies)
	{
		state.Actor->ForEachComponent<UMeshComponent>(false,
			[color](UMeshComponent* mesh)
			{
				if (!mesh->ComponentHasTag(HologramIgnore) && !IsDrawnAsInstance(*mesh) && mesh->ShouldCreateRenderState())
				{
					SetOutline(mesh, color);
				}
			});
	}
	const auto update = [color](const auto& proxies)
	{
		for (const auto& [name, proxy] : proxies)
		{
			proxy->SetVisibility(color != EOutlineColor::OC_NONE, true);
			SetOutline(proxy, color);
		}
	};
	update(state.OutlineProxies);
	update(state.InstancedOutlineProxies);
}

void UQPOutlineComponent::BuildEffectFinished()
{
	for (FActorOutlineState& state : mActorOutlineStates)
	{
		if (state.OutlineColor == EOutlineColor::OC_DISMANTLE)
		{
			UpdateOutlineState(state);
		}
	}
}

const FActorOutlineState* UQPOutlineComponent::GetOutlineStateForActor(const AActor* actor) const
{
	return mActorOutlineStates.FindByPredicate([actor](const FActorOutlineState& state) { return state.Actor == actor; });
}

FActorOutlineState* UQPOutlineComponent::GetOutlineStateForActor(const AActor* actor)
{
	return IsValid(actor) ? const_cast<FActorOutlineState*>(std::as_const(*this).GetOutlineStateForActor(actor)) : nullptr;
}

// Proxies: temporary meshes that show outlines

void UQPOutlineComponent::CreateDefaultProxies(FActorOutlineState& state)
{
	AActor* const actor = state.Actor;
	actor->ForEachComponent<UQPColoredInstanceMeshProxy>(false,
		[this, &state](UQPColoredInstanceMeshProxy* mesh)
		{
			if (IsDrawnAsInstance(*mesh) && !mesh->ComponentHasTag(HologramIgnore) && mesh->GetStaticMesh())
			{
				UStaticMeshComponent* const proxy = CreateOutlineProxy(state, mesh->GetFName());
				proxy->SetStaticMesh(mesh->GetStaticMesh());
				proxy->SetWorldTransform(mesh->GetComponentTransform());
			}
		});
	if (!actor->Implements<UProxmeshInterface>())
	{
		return;
	}
	const TArray<FInstanceData> instances = IProxmeshInterface::Execute_GetActorLightweightInstanceData(actor);
	if (actor->Implements<UQPSplineBuildableInterface>())
	{
		AddSharedInstanceProxies(state, instances, actor->GetActorTransform());
	}
	else
	{
		const AQPBuildable* const building = Cast<AQPBuildable>(actor);
		FTransform place = actor->GetActorTransform();
		place.SetScale3D(building ? building->GetInstanceScale() : place.GetScale3D());
		AddInstanceProxies(state, instances, place);
	}
}

void UQPOutlineComponent::AddInstanceProxies(
	FActorOutlineState& state, const TArray<FInstanceData>& instances, const FTransform& transform)
{
	int32 number = 0;
	for (const FInstanceData& instance : instances)
	{
		if (!instance.Mesh)
		{
			continue;
		}
		UStaticMeshComponent* const proxy =
			CreateOutlineProxy(state, *FString::Printf(TEXT("Instance [%i]: %s"), number++, *instance.Mesh->GetName()));
		proxy->SetStaticMesh(instance.Mesh);
		for (int32 index = 0; index < FMath::Min(instance.NumCustomFloats, instance.CustomFloats.Num()); ++index)
		{
			proxy->SetCustomPrimitiveDataFloat(index, instance.CustomFloats[index]);
		}
		proxy->SetWorldTransform(instance.RelativeTransform * transform);
		proxy->MarkRenderStateDirty();
	}
}

void UQPOutlineComponent::AddSharedInstanceProxies(
	FActorOutlineState& state, const TArray<FInstanceData>& instances, const FTransform& transform)
{
	for (const FInstanceData& instance : instances)
	{
		if (!instance.Mesh)
		{
			continue;
		}
		UInstancedStaticMeshComponent* const proxy =
			FindOrAddInstancedOutlineProxy(state.Actor, *FString::Printf(TEXT("Spline Proxy: %s"), *instance.Mesh->GetName()));
		proxy->SetStaticMesh(instance.Mesh);
		if (proxy->NumCustomDataFloats == 0)
		{
			proxy->SetNumCustomDataFloats(instance.NumCustomFloats);
		}
		const int32 added = proxy->AddInstance(instance.RelativeTransform * transform, true);
		for (int32 index = 0; index < FMath::Min(proxy->NumCustomDataFloats, instance.CustomFloats.Num()); ++index)
		{
			proxy->SetCustomDataValue(added, index, instance.CustomFloats[index], false);
		}
		proxy->MarkRenderStateDirty();
	}
}

void UQPOutlineComponent::SetupOutlineProxyComponent(const FActorOutlineState& state, UStaticMeshComponent* proxy)
{
	proxy->SetRenderInMainPass(false);
	proxy->SetRenderInDepthPass(false);
	proxy->SetCanEverAffectNavigation(false);
	proxy->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	proxy->SetCastShadow(false);
	proxy->RegisterComponent();
	const bool isShown = state.OutlineColor != EOutlineColor::OC_NONE;
	proxy->SetVisibility(isShown, true);
	if (isShown)
	{
		UQPBlueprintFunctionLibrary::ShowOutline(proxy, state.OutlineColor);
	}
}

UStaticMeshComponent* UQPOutlineComponent::CreateOutlineProxy(FActorOutlineState& state, FName identifier)
{
	UStaticMeshComponent* const proxy = NewObject<UStaticMeshComponent>(this);
	SetupOutlineProxyComponent(state, proxy);
	state.OutlineProxies.Add(identifier, proxy);
	return proxy;
}

UInstancedStaticMeshComponent* UQPOutlineComponent::CreateInstancedOutlineProxy(FActorOutlineState& state, FName identifier)
{
	UInstancedStaticMeshComponent* const proxy = NewObject<UInstancedStaticMeshComponent>(this);
	SetupOutlineProxyComponent(state, proxy);
	// Places the component at the world origin, because its instances are added with world transforms.
	proxy->SetWorldTransform(FTransform::Identity);
	state.InstancedOutlineProxies.Add(identifier, proxy);
	return proxy;
}

UStaticMeshComponent* UQPOutlineComponent::FindOrAddOutlineProxy(const AActor* actor, FName identifier)
{
	FActorOutlineState* const state = GetOutlineStateForActor(actor);
	if (!state)
	{
		return nullptr;
	}
	const TObjectPtr<UStaticMeshComponent>* const found = state->OutlineProxies.Find(identifier);
	return found && IsValid(found->Get()) ? found->Get() : CreateOutlineProxy(*state, identifier);
}

UInstancedStaticMeshComponent* UQPOutlineComponent::FindOrAddInstancedOutlineProxy(const AActor* actor, FName identifier)
{
	FActorOutlineState* const state = GetOutlineStateForActor(actor);
	if (!state)
	{
		return nullptr;
	}
	const TObjectPtr<UInstancedStaticMeshComponent>* const found = state->InstancedOutlineProxies.Find(identifier);
	return found && IsValid(found->Get()) ? found->Get() : CreateInstancedOutlineProxy(*state, identifier);
}

template <typename T>
static void RemoveProxy(TMap<FName, TObjectPtr<T>>& proxies, FName identifier)
{
	TObjectPtr<T> proxy;
	if (proxies.RemoveAndCopyValue(identifier, proxy) && IsValid(proxy.Get()))
	{
		proxy->DestroyComponent();
	}
}

void UQPOutlineComponent::RemoveOutlineProxy(const AActor* actor, FName identifier)
{
	if (FActorOutlineState* const state = GetOutlineStateForActor(actor))
	{
		RemoveProxy(state->OutlineProxies, identifier);
	}
}

void UQPOutlineComponent::RemoveInstancedOutlineProxy(const AActor* actor, FName identifier)
{
	if (FActorOutlineState* const state = GetOutlineStateForActor(actor))
	{
		RemoveProxy(state->InstancedOutlineProxies, identifier);
	}
}
