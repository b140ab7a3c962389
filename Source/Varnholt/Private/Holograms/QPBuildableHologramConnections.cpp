#include "Buildables/QPFactoryLegsComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/QPBuildableHologram.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

// Components that the preview copies from the building, and the meshes that show its connections

const FName AQPBuildableHologram::mInputConnectionMeshTag = TEXT("InputConnection");
const FName AQPBuildableHologram::mOutputConnectionMeshTag = TEXT("OutputConnection");
const FName AQPBuildableHologram::mNeutralConnectionMeshTag = TEXT("NeutralConnection");
const FName AQPBuildableHologram::mPowerConnectionMeshTag = TEXT("PowerConnection");

TArray<UQPFactoryConnectionComponent*> AQPBuildableHologram::GetCachedFactoryConnectionComponents() const
{
	return TArray<UQPFactoryConnectionComponent*>(mCachedFactoryConnectionComponents);
}

TArray<UQPPowerConnectionComponent*> AQPBuildableHologram::GetCachedPowerConnectionComponents() const
{
	return TArray<UQPPowerConnectionComponent*>(mCachedPowerConnectionComponents);
}

TArray<UQPPipeConnectionComponent*> AQPBuildableHologram::GetCachedPipeConnectionComponents() const
{
	return TArray<UQPPipeConnectionComponent*>(mCachedPipeConnectionComponents);
}

USceneComponent* AQPBuildableHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	const auto duplicate = [&]<typename T>(T*)
	{
		T* const component = DuplicateComponent<T>(attachParent, componentTemplate, componentName, attachSocketName);
		component->RegisterComponent();
		return component;
	};
	if (componentTemplate->IsA<UQPFactoryConnectionComponent>())
	{
		UQPFactoryConnectionComponent* const connection = duplicate((UQPFactoryConnectionComponent*)nullptr);
		SetupFactoryConnectionMesh(connection, mUseConveyorConnectionFrameMesh, mUseConveyorConnectionArrowMesh);
		mCachedFactoryConnectionComponents.Add(connection);
		return connection;
	}
	if (componentTemplate->IsA<UQPPowerConnectionComponent>())
	{
		UQPPowerConnectionComponent* const connection = duplicate((UQPPowerConnectionComponent*)nullptr);
		SetupPowerConnectionMesh(connection);
		mCachedPowerConnectionComponents.Add(connection);
		return connection;
	}
	if (componentTemplate->IsA<UQPPipeConnectionComponentBase>())
	{
		UQPPipeConnectionComponentBase* const connection = duplicate((UQPPipeConnectionComponentBase*)nullptr);
		SetupPipeConnectionMesh(connection, mUsePipeConnectionFrameMesh, mUsePipeConnectionArrowMesh);
		if (UQPPipeConnectionComponent* const pipeConnection = Cast<UQPPipeConnectionComponent>(connection))
		{
			mCachedPipeConnectionComponents.Add(pipeConnection);
		}
		return connection;
	}
	if (componentTemplate->IsA<UQPFactoryLegsComponent>())
	{
		if (!mLegs)
		{
			mLegs = duplicate((UQPFactoryLegsComponent*)nullptr);
			return mLegs;
		}
		UE_LOG(LogHologram, Warning, TEXT("%s::SetupComponent, multiple leg components found on '%s', only one is supported!"),
			*GetName(), *GetNameSafe(mBuildClass.Get()));
	}
	return Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
}

// Meshes that show connections

namespace
{
	/** Parent, location and appearance of the meshes that show one connection */
	struct FConnectionMark
	{
		USceneComponent* Parent;
		/** Transform of the connection relative to Parent */
		FTransform Place;
		UMaterialInterface* Material;
		FName Tag;

		FConnectionMark(USceneComponent& connection, USceneComponent* parent, UMaterialInterface* material, FName tag)
			: Parent(parent ? parent : &connection)
			, Place(parent ? connection.GetRelativeTransform() : FTransform::Identity)
			, Material(material)
			, Tag(tag)
		{
		}

		UStaticMeshComponent* AddMesh(UStaticMesh* mesh, const FTransform& relative = FTransform::Identity) const
		{
			UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(Parent);
			component->SetupAttachment(Parent);
			component->SetStaticMesh(mesh);
			component->SetMaterial(0, Material);
			component->SetRelativeTransform(relative * Place);
			component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
			component->SetCollisionResponseToAllChannels(ECR_Ignore);
			component->ComponentTags.Add(Tag);
			component->SetRenderCustomDepth(true);
			component->SetCustomDepthStencilValue(1);
			component->SetCustomDepthStencilWriteMask(ERendererStencilMask::ERSM_255);
			component->RegisterComponent();
			return component;
		}

		/** Adds an arrow that floats in front of the connection and points in the direction of flow. */
		void AddArrow(UStaticMesh* mesh, bool isInput) const
		{
			AddMesh(mesh, FTransform(FRotator(0, isInput ? 180 : 0, 0), FVector(150, 0, 70)));
		}
	};
}

void AQPBuildableHologram::SetupFactoryConnectionMesh(
	UQPFactoryConnectionComponent* connection, bool useFrame, bool useArrow, USceneComponent* parent)
{
	const bool isInput = connection && connection->GetDirection() == EFactoryConnectionDirection::FCD_INPUT;
	const bool isOutput = connection && connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT;
	if ((!isInput && !isOutput) || connection->IsConnected())
	{
		return;
	}
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	const FConnectionMark mark(*connection, parent,
		isInput ? settings->mDefaultInputConnectionMaterial : settings->mDefaultOutputConnectionMaterial,
		isInput ? mInputConnectionMeshTag : mOutputConnectionMeshTag);
	if (useFrame)
	{
		mark.AddMesh(settings->mDefaultConveyorConnectionFrameMesh);
	}
	if (useArrow)
	{
		mark.AddArrow(settings->mDefaultConveyorConnectionArrowMesh, isInput);
	}
}

UStaticMeshComponent* AQPBuildableHologram::CreateFactoryConnectionArrow(
	UQPFactoryConnectionComponent* connection, EFactoryConnectionDirection direction, const FVector& place)
{
	const bool isInput = direction == EFactoryConnectionDirection::FCD_INPUT;
	if (!connection || (!isInput && direction != EFactoryConnectionDirection::FCD_OUTPUT))
	{
		return nullptr;
	}
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	return FConnectionMark(*connection, nullptr,
		isInput ? settings->mDefaultInputConnectionMaterial : settings->mDefaultOutputConnectionMaterial,
		isInput ? mInputConnectionMeshTag : mOutputConnectionMeshTag)
		.AddMesh(settings->mDefaultConveyorConnectionArrowMesh, FTransform(FRotator(0, isInput ? 180 : 0, 0), place));
}

UStaticMeshComponent* AQPBuildableHologram::CreatePipeOutletArrow(
	UQPPipeConnectionComponentBase* connection, const FVector& place)
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	return FConnectionMark(*connection, nullptr, settings->mDefaultOutputConnectionMaterial, mOutputConnectionMeshTag)
		.AddMesh(settings->mDefaultPipeConnectionArrowMesh, FTransform(place));
}

void AQPBuildableHologram::SetupPipeConnectionMesh(
	UQPPipeConnectionComponentBase* connection, bool useFrame, bool useArrow, USceneComponent* parent)
{
	if (!connection || connection->IsConnected())
	{
		return;
	}
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	const bool isInput = connection->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER;
	const bool isOutput = connection->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER;
	const FConnectionMark mark(*connection, parent,
		isInput    ? settings->mDefaultInputConnectionMaterial
		: isOutput ? settings->mDefaultOutputConnectionMaterial
				   : settings->mDefaultNeutralConnectionMaterial,
		isInput    ? mInputConnectionMeshTag
		: isOutput ? mOutputConnectionMeshTag
				   : mNeutralConnectionMeshTag);
	if (useFrame)
	{
		mark.AddMesh(settings->mDefaultPipeConnectionFrameMesh);
	}
	if (useArrow && (isInput || isOutput))
	{
		mark.AddArrow(settings->mDefaultPipeConnectionArrowMesh, isInput);
	}
}

void AQPBuildableHologram::SetupPowerConnectionMesh(UQPPowerConnectionComponent* connection, USceneComponent* parent)
{
	if (connection && !connection->IsHidden())
	{
		const UQPFactorySettings* const settings = UQPFactorySettings::Get();
		FConnectionMark(*connection, parent, settings->mDefaultPowerConnectionMaterial, mPowerConnectionMeshTag)
			.AddMesh(settings->mDefaultPowerConnectionMesh);
	}
}
