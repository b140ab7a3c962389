// Updates of pooled components for their items, always in tasks of the game thread

#include "Components/InstancedStaticMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/World.h"
#include "FactoryTick/PoolInstance.h"
#include "FactoryTick/QPPoolDataReaderInterface.h"
#include "FactoryTick/QPPoolSettings.h"
#include "HAL/IConsoleManager.h"
#include "LandscapeProxy.h"
#include "ProxmeshManager.h"
#include "VarnholtLog.h"

namespace
{
	TAutoConsoleVariable<int32> ForceDirty(TEXT("pool.ForceDirty"), 0, TEXT(""), ECVF_Cheat);

	/** Radius of the sphere that is swept to find the ground, in cm. */
	constexpr float TraceRadius = 50.f;
	/** Distance in cm by which the range of a light extends beyond the surface that it shines on. */
	constexpr float ReachIntoGround = 500.f;
	/** Height of a pooled mesh without scaling, in cm. */
	constexpr float MeshHeight = 100.f;

	constexpr EPoolInstanceFlags Everything = EPoolInstanceFlags::Dirty_Any | EPoolInstanceFlags::Dirty_Scalability;

	/** Returns what has to be updated. With the cheat pool.ForceDirty, that is everything. */
	EPoolInstanceFlags GetWork(const FPoolInstanceBase& instance)
	{
		return ForceDirty.GetValueOnGameThread() == 1 ? Everything : instance.GetFlags();
	}

	/** Returns the building that owns the light or mesh. Null if the building does not define its look. */
	UObject* FindReader(const FPoolItem& item)
	{
		AActor* const owner = item.Handle->GetOwner();
		return owner && owner->GetClass()->ImplementsInterface(UQPPoolDataReaderInterface::StaticClass()) ? owner : nullptr;
	}
}

bool FPoolInstanceBase::ResolveHitResults(
	const TArray<FHitResult>& hits, const TArray<UClass*>& classes, FVector& outLocation, float& distance)
{
	bool isFound = false;
	for (const FHitResult& hit : hits)
	{
		const AActor* const actor = hit.GetActor();
		if (!hit.bBlockingHit || hit.Distance >= distance || !actor)
		{
			continue;
		}
		// One actor draws all instanced buildings, so the hit has to be resolved to the class of the building.
		FInstanceHandle handle;
		const AProxmeshManager* const manager = Cast<AProxmeshManager>(actor);
		const UClass* const type = manager && manager->ResolveHit(hit, handle) ? handle.GetOwnerClass() : actor->GetClass();
		if (type && classes.ContainsByPredicate([type](const UClass* wanted) { return type->IsChildOf(wanted); }))
		{
			outLocation = hit.Location;
			distance = hit.Distance;
			isFound = true;
		}
	}
	return isFound;
}

bool FPoolInstanceBase::FindGround(
	const FVector& start, const FVector& direction, float length, FVector& outLocation, float& outDistance) const
{
	TArray<FHitResult> hits;
	Component->GetWorld()->SweepMultiByObjectType(hits, start, start + direction * length, FQuat::Identity,
		FCollisionObjectQueryParams(ECC_WorldStatic), FCollisionShape::MakeSphere(TraceRadius));
	outDistance = length;
	return ResolveHitResults(
		hits, {AQPBuildableFoundation::StaticClass(), ALandscapeProxy::StaticClass()}, outLocation, outDistance);
}

bool FPoolLightComponent::Update(const FPoolItems& items)
{
	const EPoolInstanceFlags work = GetWork(*this);
	if (work == EPoolInstanceFlags::None)
	{
		return false;
	}
	ClearFlags();
	USpotLightComponent* const light = Cast<USpotLightComponent>(Component.Get());
	if (!light)
	{
		return true;
	}
	if (IsFree())
	{
		UE_CLOG(light->GetVisibleFlag(), LogPoolSystem, VeryVerbose, TEXT("[%p]Putting it to false %d"), this, PoolItemId);
		light->SetVisibility(false, true);
		return true;
	}
	light->SetVisibility(true, true);
	ShowItem(*light, *items[PoolItemId], work);
	return true;
}

void FPoolLightComponent::ShowItem(USpotLightComponent& light, FPoolItem& item, EPoolInstanceFlags work) const
{
	using IReader = IQPPoolDataReaderInterface;
	UObject* const reader = FindReader(item);
	light.SetWorldTransform(reader && IReader::Execute_DoesNeedCustomTransform(reader)
								? IReader::Execute_GetCustomTransform(reader)
								: item.Transform);
	light.SetLightFunctionMaterial(reader ? IReader::Execute_GetLightMaterialFunction(reader) : nullptr);
	if (!reader)
	{
		UE_LOG(LogPoolSystem, Error, TEXT("Failed to recieve settings, ensure they are implemented"));
		return;
	}
	const FPoolLightSettings settings = IReader::Execute_GetLightSettings(reader);
	const bool isGroundNew = EnumHasAnyFlags(work, EPoolInstanceFlags::Dirty_EnvironmentContext);
	const bool isColorNew = EnumHasAnyFlags(work, EPoolInstanceFlags::Dirty_ColorState);
	const bool isQualityNew = EnumHasAnyFlags(work, EPoolInstanceFlags::Dirty_Scalability);

	FVector ground;
	float distance;
	if (isGroundNew && item.VisualType->bAdjustHeight &&
		FindGround(light.GetComponentLocation(), light.GetForwardVector(), settings.mMaxTraceDistance, ground, distance))
	{
		light.SetAttenuationRadius(distance + ReachIntoGround);
		// mInnerConeAngle is in degrees, but Tan expects radians. This is wrong, but the settings were tuned with it.
		item.RelevanceLocation = ground;
		item.Radius = FMath::Tan(settings.mInnerConeAngle) * distance * 0.5f;
	}
	if (isColorNew)
	{
		const float intensity = FMath::Clamp(IReader::Execute_GetLightIntensity(reader), 0.f, 1.f);
		light.SetIntensity(intensity * (settings.mMaxIntensity - settings.mMinIntensity) + settings.mMinIntensity);
		light.SetLightColor(IReader::Execute_GetLightColor(reader), true);
		light.SetOuterConeAngle(settings.mOuterConeAngle);
		light.SetInnerConeAngle(settings.mInnerConeAngle);
		light.SetLightFalloffExponent(settings.mLightFalloff);
	}
	if (isQualityNew || isColorNew || isGroundNew)
	{
		const int32 level = item.VisualType->mCachedQualityScalabilityValue;
		light.MaxDrawDistance = settings.mDefaultDrawRange * item.VisualType->mCachedRelevancyScaleScalabilityValue;
		light.MaxDistanceFadeRange = settings.mFadePercentage * light.MaxDrawDistance;
		light.SetCastShadows(settings.mCastShadows.GetValueForScalability(level));
		light.bUseRayTracedDistanceFieldShadows = settings.mCastDFShadows.GetValueForScalability(level);
	}
	if (isQualityNew)
	{
		light.MarkRenderStateDirty();
	}
}

bool FPoolMeshComponent::Update(const FPoolItems& items)
{
	const EPoolInstanceFlags work = GetWork(*this);
	if (work == EPoolInstanceFlags::None)
	{
		return false;
	}
	ClearFlags();
	UStaticMeshComponent* const mesh = Cast<UStaticMeshComponent>(Component.Get());
	if (!mesh)
	{
		return true;
	}
	mesh->SetVisibility(!IsFree(), true);
	if (IsFree())
	{
		mesh->SetCustomPrimitiveDataVector3(0, FVector::OneVector);
	}
	else
	{
		ShowItem(*mesh, *items[PoolItemId], work);
	}
	return true;
}

void FPoolMeshComponent::ShowItem(UStaticMeshComponent& mesh, const FPoolItem& item, EPoolInstanceFlags work) const
{
	using IReader = IQPPoolDataReaderInterface;
	FTransform transform = item.Transform;
	bool isCustom = false;
	if (UObject* const reader = FindReader(item))
	{
		isCustom = IReader::Execute_DoesNeedCustomTransform(reader);
		if (isCustom)
		{
			transform = IReader::Execute_GetCustomTransform(reader);
		}
		const bool isGroundNew =
			EnumHasAnyFlags(work, EPoolInstanceFlags::Dirty_EnvironmentContext) && item.VisualType->bAdjustHeight;
		const FVector direction = isCustom ? transform.GetUnitAxis(EAxis::X) : -transform.GetUnitAxis(EAxis::Z);
		const float length = IReader::Execute_GetMeshSettings(reader).mMaxTraceDistance;
		FVector ground;
		float distance;
		if ((isGroundNew || EnumHasAnyFlags(work, EPoolInstanceFlags::Dirty_Scalability)) &&
			FindGround(transform.GetLocation(), direction, length, ground, distance))
		{
			transform.SetScale3D(FVector(1., 1., distance / MeshHeight));
		}
		const FLinearColor color = IReader::Execute_GetMeshColor(reader);
		mesh.SetCustomPrimitiveDataVector3(0, FVector(color.R, color.G, color.B));
	}
	if (isCustom)
	{
		// Tilts the mesh by 90 degrees, because it extends along its Z axis instead of its X axis.
		FRotator rotation = transform.Rotator();
		rotation.Pitch += 90.;
		transform.SetRotation(rotation.Quaternion());
	}
	// Static components may only move while they are unregistered.
	mesh.UnregisterComponent();
	mesh.SetWorldTransform(transform);
	mesh.RegisterComponent();
}

bool FPoolInstanceComponent::Update(const FPoolItems& items)
{
	UInstancedStaticMeshComponent* const mesh = Cast<UInstancedStaticMeshComponent>(Component.Get());
	if (!IsDirty() || !mesh)
	{
		return false;
	}
	ClearFlags();
	mesh->ClearInstances();
	for (const int32 id : ClaimedItemIds)
	{
		if (items.IsValidIndex(id))
		{
			mesh->AddInstance(items[id]->Transform, true);
		}
	}
	return true;
}
