#include "Buildables/QPMaterialEffectComponent.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/SkinnedMeshComponent.h"
#include "Components/WidgetComponent.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

UQPMaterialEffectComponent::UQPMaterialEffectComponent()
{
	PrimaryComponentTick.bCanEverTick = true;
	PrimaryComponentTick.bStartWithTickEnabled = false;
	bAutoActivate = true;
}

void UQPMaterialEffectComponent::SetMeshes(TArray<UMeshComponent*> meshes)
{
	if (mMids.IsEmpty())
	{
		mMeshes = TArray<TObjectPtr<UMeshComponent>>(meshes);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("%s::SetMeshes, This cannot be called after PreStarted."), *GetName());
	}
}

void UQPMaterialEffectComponent::GetMeshesBounds(
	bool onlyVisible, bool onlyColliding, FVector& out_origin, FVector& out_boxExtent) const
{
	FBox bounds(ForceInit);
	for (const UMeshComponent* const mesh : mMeshes)
	{
		if (!IsValid(mesh))
		{
			UE_LOG(
				LogGame, Warning, TEXT("%s::UQPMaterialEffectComponent::GetMeshesBounds. Mesh was null. Will skip."), *GetName());
		}
		else if (mesh->IsRegistered() && (!onlyVisible || mesh->IsVisible()) &&
				 (!onlyColliding || mesh->GetCollisionEnabled() != ECollisionEnabled::NoCollision))
		{
			bounds += mesh->Bounds.GetBox();
		}
	}
	out_origin = bounds.IsValid ? bounds.GetCenter() : FVector::ZeroVector;
	out_boxExtent = bounds.IsValid ? bounds.GetExtent() : FVector::ZeroVector;
}

void UQPMaterialEffectComponent::SetMaterialScalarParameterValue(FName name, float value)
{
	for (UMaterialInstanceDynamic* const material : mMids)
	{
		material->SetScalarParameterValue(name, value);
	}
}

void UQPMaterialEffectComponent::TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	if (IsActive() && !mIsPlaying)
	{
		Start();
	}
	Super::TickComponent(dt, tickType, thisTickFunction);
	if (IsActive())
	{
		OnUpdate(dt);
	}
}

void UQPMaterialEffectComponent::Start()
{
	mIsPlaying = true;
	PreStarted();
	InitializeMaterials();
	OnStarted();
	mOnEffectStarted.Broadcast();
}

void UQPMaterialEffectComponent::Stop()
{
	const bool wasPlaying = Exchange(mIsPlaying, false);
	if (!Exchange(mHasNotifiedEnd, true))
	{
		mOnEffectEnded.Broadcast();
		mOnEffectEndedWithComponent.ExecuteIfBound(this);
	}
	if (wasPlaying)
	{
		FinalizeMaterials();
		OnEnded();
	}
	if (!mAutoDestroy)
	{
		// Otherwise, the next tick would start the effect again.
		Super::Deactivate();
	}
	else if (IsRegistered() && !IsBeingDestroyed())
	{
		DestroyComponent();
	}
}

void UQPMaterialEffectComponent::Deactivate()
{
	Super::Deactivate();
	if (mIsPlaying)
	{
		Stop();
	}
}

void UQPMaterialEffectComponent::OnUnregister()
{
	Super::OnUnregister();
	Stop();
}

/** Returns the name of the static or skinned mesh asset. None if the component has no mesh. */
static FName GetMeshAssetName(const UMeshComponent& mesh)
{
	if (const UStaticMeshComponent* const staticMesh = Cast<UStaticMeshComponent>(&mesh))
	{
		return staticMesh->GetStaticMesh() ? staticMesh->GetStaticMesh()->GetFName() : FName();
	}
	const USkinnedMeshComponent* const skinned = Cast<USkinnedMeshComponent>(&mesh);
	return skinned && skinned->GetSkinnedAsset() ? skinned->GetSkinnedAsset()->GetFName() : FName();
}

/** Returns the normal texture of the material. Materials use one of two names for this parameter. */
static UTexture* FindNormalTexture(const UMaterialInterface* material)
{
	UTexture* texture = nullptr;
	if (material && !material->GetTextureParameterValue(TEXT("Normal"), texture))
	{
		material->GetTextureParameterValue(TEXT("N"), texture);
	}
	return texture;
}

void UQPMaterialEffectComponent::InitializeMaterials()
{
	if (!mMaterial)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::Initialize, No material set."), *GetName());
		return;
	}
	for (UMeshComponent* const mesh : mMeshes)
	{
		if (!IsValid(mesh))
		{
			UE_LOG(LogGame, Warning, TEXT("%s::UQPMaterialEffectComponent::InitializeMaterials. Mesh was null. Will skip."),
				*GetName());
			continue;
		}
		if (mesh->IsA<UWidgetComponent>())
		{
			mesh->SetHiddenInGame(true, true);
			continue;
		}
		if (UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(mesh))
		{
			proxy->SetInstanced(false);
		}
		FCachedMaterialArray& cache = mOverrideMaterials.AddDefaulted_GetRef();
		cache.MeshComponent = mesh;
		cache.MeshFName = GetMeshAssetName(*mesh);
		UTexture* const normal = FindNormalTexture(mesh->GetMaterial(0));
		for (int32 slot = 0; slot < mesh->GetNumMaterials(); ++slot)
		{
			cache.MaterialInterfaces.Add(mesh->GetMaterial(slot));
			UMaterialInstanceDynamic* const material = mesh->CreateDynamicMaterialInstance(slot, mMaterial);
			if (normal)
			{
				material->SetTextureParameterValue(TEXT("Normal"), normal);
			}
			mMids.Add(material);
		}
	}
}

void UQPMaterialEffectComponent::FinalizeMaterials()
{
	if (!mMaterial)
	{
		return; // InitializeMaterials has not changed any mesh.
	}
	for (UMeshComponent* const mesh : mMeshes)
	{
		if (!mesh)
		{
			UE_LOG(LogGame, Warning, TEXT("%s::UQPMaterialEffectComponent::FinalizeMaterials. Mesh was null. Will skip."),
				*GetName());
			continue;
		}
		if (!IsValid(mesh))
		{
			// The mesh was created for the effect and has been destroyed already.
			continue;
		}
		if (mesh->IsA<UWidgetComponent>())
		{
			mesh->SetHiddenInGame(false, true);
			continue;
		}
		for (int32 slot = 0; slot < mesh->GetNumMaterials(); ++slot)
		{
			// Removes the override if it equals the mesh's default material. Meshes without overrides can be drawn together as instances.
			UMaterialInterface* const material = GetCachedMaterialForComponent(mesh, slot);
			mesh->SetMaterial(slot, nullptr);
			if (material && mesh->GetMaterial(slot) != material)
			{
				mesh->SetMaterial(slot, material);
			}
		}
		if (UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(mesh))
		{
			proxy->SetInstanced(true);
		}
	}
	AQPBuildable* const buildable = GetOwner<AQPBuildable>();
	if (buildable && GetWorld())
	{
		GetWorld()->GetTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(buildable, &AQPBuildable::ApplyHasPowerCustomData));
	}
}

UMaterialInterface* UQPMaterialEffectComponent::GetCachedMaterialForComponent(const UMeshComponent* mesh, int32 slot) const
{
	for (const FCachedMaterialArray& cache : mOverrideMaterials)
	{
		if (cache.MeshComponent == mesh && cache.MaterialInterfaces.IsValidIndex(slot) && !cache.MeshFName.IsNone() &&
			cache.MeshFName == GetMeshAssetName(*mesh))
		{
			return cache.MaterialInterfaces[slot];
		}
	}
	return nullptr;
}
