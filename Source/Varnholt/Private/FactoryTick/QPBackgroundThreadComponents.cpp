// Pooled lights and meshes, and the effect of graphics settings on them

#include "Components/InstancedStaticMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Engine/World.h"
#include "FactoryTick/PoolRoot.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "HAL/IConsoleManager.h"
#include "VarnholtLog.h"

namespace
{
	constexpr uint32 SetByQuality = ECVF_Scalability | ECVF_SetByScalability;

	// The pool settings refer to these variables by name.
	TAutoConsoleVariable<int32> LightCount(
		TEXT("pool.light.count"), 50, TEXT("ZRT: number of lights in the pool system"), SetByQuality);
	TAutoConsoleVariable<float> LightRelevancy(TEXT("pool.light.relevancyMultiplier"), 2.f,
		TEXT("ZRT: Relevancy mulitpler, the higher the longer lights will appear."), SetByQuality);
	TAutoConsoleVariable<int32> LightShaftCount(
		TEXT("pool.light.lightshaft.count"), 100, TEXT("ZRT: number of light shaft instances allowed"), SetByQuality);
	TAutoConsoleVariable<float> LightShaftRelevancy(
		TEXT("pool.light.lightshaft.relevancy"), 10.f, TEXT("ZRT: number of light shaft instances allowed"), SetByQuality);
	TAutoConsoleVariable<int32> FogPlaneCount(
		TEXT("pool.fogplanes.count"), 100, TEXT("ZRT: Number of active fog planes allowed"), SetByQuality);
	TAutoConsoleVariable<int32> LightShadowQuality(TEXT("pool.light.shadowquality"), 2,
		TEXT("ZRT: 0: No Shadows\n 1 : Distance field shadows\n 2 Cacsaded shadows "), SetByQuality);
	TAutoConsoleVariable<int32> PoolLightQuality(TEXT("sg.PoolLightQuality"), 3,
		TEXT("Scalability quality state (internally used by scalability system, ini load/save or using SCALABILITY console "
			 "command)\n 0:low, 1:med, 2:Reasonble, 3:High, 4:Ultra, default: 3"),
		ECVF_ScalabilityGroup);

	// These variables have no effect. They exist only because players and configuration files may still set them.
	TAutoConsoleVariable<int32> DebugDistance(TEXT("Pooler.Debug.Distance"), 10000, TEXT(""), ECVF_Cheat);
	TAutoConsoleVariable<int32> ShowDebug(TEXT("pool.ShowDebug"), 0, TEXT("0 off, 1 on"), ECVF_Cheat);
	TAutoConsoleVariable<int32> DebugSimple(TEXT("pool.Debug.Simple"), 0, TEXT("0 off, 1 on"), ECVF_Cheat);

	TUniquePtr<FPoolInstanceBase> MakeInstance(EPoolType type)
	{
		switch (type)
		{
		case EPoolType::EPT_StaticMesh:
			return MakeUnique<FPoolMeshComponent>();
		case EPoolType::EPT_InstanceMesh:
			return MakeUnique<FPoolInstanceComponent>();
		case EPoolType::EPT_Light:
			return MakeUnique<FPoolLightComponent>();
		default:
			return nullptr;
		}
	}

	void SetUpMesh(UStaticMeshComponent& mesh, const FQPPoolType& type)
	{
		mesh.SetMobility(EComponentMobility::Static);
		// An instanced mesh is always visible, because it draws only its instances. A single mesh is hidden until it is used.
		mesh.SetVisibility(mesh.IsA<UInstancedStaticMeshComponent>(), true);
		mesh.SetStaticMesh(type.mVisual_Mesh);
		mesh.SetCollisionEnabled(ECollisionEnabled::NoCollision);
		mesh.SetCanEverAffectNavigation(false);
		mesh.SetCastShadow(false);
		mesh.bReceivesDecals = false;
		mesh.SetCustomPrimitiveDataVector3(0, FVector::OneVector);
	}

	void SetUpLight(USpotLightComponent& light)
	{
		light.SetMobility(EComponentMobility::Movable);
		light.SetVisibility(false, true);
		light.CastStaticShadows = false;
		light.bAffectTranslucentLighting = false;
		light.bCastVolumetricShadow = false;
		light.SetUseInverseSquaredFalloff(false);
	}

	/** Reads the console variable `name` into `value`. Returns true if this has changed `value`. */
	template <typename T>
	bool Refresh(const FString& name, IConsoleVariable*& variable, T& value)
	{
		if (!variable && !name.IsEmpty())
		{
			variable = IConsoleManager::Get().FindConsoleVariable(*name);
		}
		if (!variable)
		{
			return false;
		}
		T now;
		if constexpr (std::is_same_v<T, float>)
		{
			now = variable->GetFloat();
		}
		else
		{
			now = variable->GetInt();
		}
		return Exchange(value, now) != now;
	}
}

void FQPBackgroundThread::InitializeDefaultPoolComponents()
{
	UE_LOG(LogPoolSystem, Verbose, TEXT("Initializing default pool components."));
	mPoolTypes = UQPPoolSettings::GetPoolTypes();
	mInstanceTypes.SetNum(mPoolTypes.Num());
	mCandidates.SetNum(mPoolTypes.Num());
	UE_LOG(LogPoolSystem, Verbose, TEXT(" Added %d sub-types. "), mInstanceTypes.Num());

	for (int32 index = 0; index < mPoolTypes.Num(); ++index)
	{
		FQPPoolType& type = mPoolTypes[index];
		if (type.mCVarRelevancyScalabilityString.IsEmpty() && type.mCachedRelevancyScaleScalabilityValue == 0.f)
		{
			type.mCachedRelevancyScaleScalabilityValue = 1.f;
		}
		const int32 count = type.Type == EPoolType::EPT_InstanceMesh ? 1 : type.Count;
		for (int32 made = 0; made < count; ++made)
		{
			if (TUniquePtr<FPoolInstanceBase> instance = MakeInstance(type.Type))
			{
				mInstanceTypes[index].Instances.Add(MoveTemp(instance));
			}
			else if (type.Type == EPoolType::EPT_Component)
			{
				UE_LOG(LogPoolSystem, Error, TEXT("Scene compontents arent supported yet!"));
			}
		}
	}
}

void FQPBackgroundThread::SpawnPoolRoot()
{
	UE_LOG(LogPoolSystem, Verbose, TEXT(" Start construction of DefaultPoolComponents on gamethread. "));
	UWorld* const world = GetWorldContext();
	if (!world || world->bIsTearingDown)
	{
		UE_LOG(LogPoolSystem, Error, TEXT("Stopped spawning, world is tearing down"));
		return;
	}
	APoolRoot* const PoolOwner = world->SpawnActor<APoolRoot>();
	// clang-format off
	check(IsValid( PoolOwner ));
	// clang-format on
	mPoolOwner = PoolOwner;
	for (int32 type = 0; type < mPoolTypes.Num(); ++type)
	{
		for (const TUniquePtr<FPoolInstanceBase>& instance : mInstanceTypes[type].Instances)
		{
			CreateComponent(mPoolTypes[type], *instance);
		}
	}
}

void FQPBackgroundThread::CreateComponent(const FQPPoolType& type, FPoolInstanceBase& instance)
{
	APoolRoot* const owner = mPoolOwner.Get();
	USceneComponent* const component = NewObject<USceneComponent>(owner, instance.GetComponentClass());
	if (UStaticMeshComponent* const mesh = Cast<UStaticMeshComponent>(component))
	{
		SetUpMesh(*mesh, type);
	}
	else if (USpotLightComponent* const light = Cast<USpotLightComponent>(component))
	{
		SetUpLight(*light);
	}
	component->RegisterComponent();
	instance.Component = component;
	owner->Components.Add(component);
}

void FQPBackgroundThread::UpdateComponents()
{
	for (const FPoolInstanceType& type : mInstanceTypes)
	{
		for (const TUniquePtr<FPoolInstanceBase>& instance : type.Instances)
		{
			instance->Update(mItems);
		}
	}
}

void FQPBackgroundThread::RefreshScalabilityVariables()
{
	for (FQPPoolType& type : mPoolTypes)
	{
		type.HasCountChanged = Refresh(type.mCVarCountScalabilityString, type.CountVariable, type.mCachedCountScalabilityValue);
		type.HasQualityChanged =
			Refresh(type.mCvarQualityScalabilityString, type.QualityVariable, type.mCachedQualityScalabilityValue);
		type.HasRelevancyChanged =
			Refresh(type.mCVarRelevancyScalabilityString, type.RelevancyVariable, type.mCachedRelevancyScaleScalabilityValue);
	}
}

void FQPBackgroundThread::ApplyScalability()
{
	bool hasCountChanged = false;
	for (int32 index = 0; index < mPoolTypes.Num(); ++index)
	{
		const FQPPoolType& type = mPoolTypes[index];
		hasCountChanged |= type.HasCountChanged;
		if (type.HasQualityChanged || type.HasRelevancyChanged)
		{
			for (const TUniquePtr<FPoolInstanceBase>& instance : mInstanceTypes[index].Instances)
			{
				if (!instance->IsFree())
				{
					instance->SetFlags(EPoolInstanceFlags::Dirty_Scalability);
				}
			}
		}
	}
	if (hasCountChanged)
	{
		RunOnGameThread([this] { ChangeInstanceCounts(); });
	}
}

void FQPBackgroundThread::ChangeInstanceCounts()
{
	APoolRoot* const owner = mPoolOwner.Get();
	if (!owner)
	{
		return;
	}
	for (int32 index = 0; index < mPoolTypes.Num(); ++index)
	{
		const FQPPoolType& type = mPoolTypes[index];
		// Only pools of these two types have a variable number of components.
		if (!type.HasCountChanged || (type.Type != EPoolType::EPT_Light && type.Type != EPoolType::EPT_StaticMesh))
		{
			continue;
		}
		TArray<TUniquePtr<FPoolInstanceBase>>& instances = mInstanceTypes[index].Instances;
		const int32 count = FMath::Max(type.mCachedCountScalabilityValue, 0);
		while (instances.Num() < count)
		{
			UE_CLOG(type.Type == EPoolType::EPT_Light, LogTemp, Warning, TEXT("adding lights."));
			CreateComponent(type, *instances[instances.Add(MakeInstance(type.Type))]);
		}
		while (instances.Num() > count)
		{
			if (!instances.Last()->IsFree())
			{
				mItems[instances.Last()->GetPoolItemId()]->Instance = nullptr;
			}
			instances.Pop();
		}
	}
	owner->Components.RemoveAll([](const UObject* component) { return !IsValid(component); });
}
