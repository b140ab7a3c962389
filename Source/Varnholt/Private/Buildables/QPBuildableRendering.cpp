#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPColoredInstanceManager.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Framework/QPGameEngine.h"
#include "HAL/IConsoleManager.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Settings/QPGameUserSettings.h"

static TAutoConsoleVariable<float> FactoryRenderFactor(TEXT("r.FactoryRenderFactor"), 1.f,
	TEXT("Defines the factor multiplied over the default cull distance. \n*** NEED A LEVEL RELOAD TO TAKE EFFECT ***\n"
		 "<= 0.f Off, No culling \n=> 0.f Default Cull Distance * Factory Render Factor"),
	ECVF_Cheat | ECVF_RenderThreadSafe);

static void OnConsoleVariablesChanged()
{
	static float known = FactoryRenderFactor.GetValueOnGameThread();
	const float factor = FactoryRenderFactor.GetValueOnGameThread();
	if (Exchange(known, factor) == factor)
	{
		return;
	}
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		if (AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(context.World()))
		{
			subsystem->UpdateBuildableCullDistances(factor);
		}
	}
}
static FAutoConsoleVariableSink ConsoleVariableSink(FConsoleCommandDelegate::CreateStatic(&OnConsoleVariablesChanged));

// Meshes that many buildings share

FName AQPBuildableSubsystem::GetMeshMapName(const UStaticMesh* mesh, const UMeshComponent* component)
{
	uint32 hash = 0;
	for (const UMaterialInterface* const material : component->OverrideMaterials)
	{
		if (material)
		{
			hash = HashCombine(hash, GetTypeHash(material->GetFName()));
		}
	}
	return component->OverrideMaterials.IsEmpty() ? mesh->GetFName() : FName(mesh->GetFName(), hash);
}

UQPColoredInstanceManager* AQPBuildableSubsystem::GetColoredInstanceManager(const UQPColoredInstanceMeshProxy* proxy)
{
	UStaticMesh* const mesh = proxy ? proxy->GetStaticMesh() : nullptr;
	if (!mesh)
	{
		return nullptr;
	}
	const FName name = GetMeshMapName(mesh, proxy);
	UQPColoredInstanceManager*& manager =
		mColoredInstances.FindOrAdd(name).FindOrAdd(TPair<const UStaticMesh*, uint8>(mesh, proxy->GetNumCustomDataFloats()));
	if (!manager)
	{
		if (!mBuildableInstancesActor)
		{
			FActorSpawnParameters parameters;
			parameters.Name = TEXT("BuildableInstancesActor");
			parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
			parameters.Owner = this;
			mBuildableInstancesActor = GetWorld()->SpawnActor<AActor>(parameters);
		}
		manager = NewObject<UQPColoredInstanceManager>(mBuildableInstancesActor);
		manager->SetupAttachment(mBuildableInstancesActor->GetRootComponent());
		manager->SetMobility(EComponentMobility::Static);
		manager->RegisterComponent();
		manager->SetupInstanceList(*proxy);
	}
	return manager;
}

void AQPBuildableSubsystem::UpdateBuildableCullDistances(float newFactor)
{
	for (const auto& [name, managers] : mColoredInstances)
	{
		for (const auto& [mesh, manager] : managers)
		{
			const FVector2D distances =
				UQPOptimizationSettings::Get()->GetCullDistanceByCategory(manager->GetOptimizationCategory(), newFactor);
			// Categories without a cull distance are always drawn.
			const bool isCulled = newFactor > 0 && distances.X >= 0;
			manager->GetInstanceComponent()->SetCullDistances(
				isCulled ? int32(distances.X) : 0, isCulled ? int32(distances.Y) : 0);
		}
	}
}

// Belts

const FName AQPBuildableSubsystem::MaterialParameter_ConveyorSpeed(TEXT("ConveyorSpeed"));

void AQPBuildableSubsystem::UpdateConveyorRenderType(FString option)
{
	const bool isTogether = UQPGameUserSettings::GetQPGameUserSettings()->GetOptionValue(option).GetValueOr<bool>(true);
	UQPGameEngine::SetUsingLegacyConveyorRenderer(!isTogether);
	IConsoleManager::Get().FindConsoleVariable(TEXT("conveyor.updateTransforms"))->Set(!isTogether, ECVF_SetByConsole);
}

UMaterialInstanceDynamic* AQPBuildableSubsystem::GetConveyorBelTrackMaterialFromSpeed(float speed, UMaterialInterface* parent)
{
	TObjectPtr<UMaterialInstanceDynamic>& material = mConveyorTrackSpeedToMaterial.FindOrAdd(int32(speed * 10));
	if (!material)
	{
		material = UMaterialInstanceDynamic::Create(parent, this);
		material->SetVectorParameterValue(MaterialParameter_ConveyorSpeed, FLinearColor(0, speed, 0));
	}
	return material;
}

void AQPBuildableSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (info.IsDisplayOn(TEXT("Factory")))
	{
		FDisplayDebugManager& lines = canvas->DisplayDebugManager;
		lines.SetFont(UEngine::GetSmallFont());
		lines.SetDrawColor(FColor::White);
		lines.DrawString(GetName());
		lines.DrawString(FString::Printf(TEXT("Buildables: %i"), mBuildables.Num()));
		TMap<const UClass*, int32> counts;
		for (const AQPBuildable* const buildable : mBuildables)
		{
			++counts.FindOrAdd(buildable->GetClass());
		}
		counts.ValueSort([](int32 one, int32 other) { return one > other; });
		for (const auto& [type, count] : counts)
		{
			lines.DrawString(FString::Printf(TEXT("%i %s"), count, *type->GetName()));
		}
	}
	for (AQPBuildable* const buildable : mBuildables)
	{
		if (IsValid(buildable))
		{
			buildable->DisplayDebug(canvas, info, yl, yPos);
		}
	}
}
