#include "Decor/Signs/QPSignPixelInstanceManager.h"

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "VarnholtLog.h"

void UQPSignPixelInstanceManager::AddPixelSign(AQPBuildablePixelSign* sign)
{
	if (!mInstanceComponent)
	{
		CreateHierarchicalInstancingComponent(sign->GetPixelMesh());
	}
	CreateInstancesForSign(sign);
}

void UQPSignPixelInstanceManager::CreateHierarchicalInstancingComponent(UStaticMesh* mesh)
{
	constexpr int32 Channels = 3;
	mInstanceComponent = NewObject<UHierarchicalInstancedStaticMeshComponent>(GetOwner());
	mInstanceComponent->SetupAttachment(this);
	mInstanceComponent->SetStaticMesh(mesh);
	mInstanceComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mInstanceComponent->SetMobility(EComponentMobility::Static);
	mInstanceComponent->SetNumCustomDataFloats(Channels);
	mInstanceComponent->RegisterComponent();
	mInstanceComponent->OnInstanceMoved.AddWeakLambda(
		this, [this](UInstancedStaticMeshComponent*, int32 oldIndex, int32 newIndex) { OnInstanceMoved(oldIndex, newIndex); });
}

void UQPSignPixelInstanceManager::CreateInstancesForSign(AQPBuildablePixelSign* sign)
{
	FSignHandle& handle = sign->GetSignHandle();
	const int32 count = sign->GetLinearSize();
	RemovePixelSign(handle);
	handle.Instances.SetNum(count);
	for (int32 pixel = 0; pixel < count; ++pixel)
	{
		const int32 instance = mInstanceComponent->AddInstance(sign->GetPixelTransform(pixel));
		handle.Instances[pixel] = instance;
		mPixels.Add({&handle, pixel});
	}
	sign->SetPixelInstanceManager(this);
}

void UQPSignPixelInstanceManager::RemovePixelSign(FSignHandle& handle)
{
	const TArray<int32> instances = MoveTemp(handle.Instances);
	handle.Instances.Reset();
	if (!instances.IsEmpty())
	{
		mInstanceComponent->RemoveInstances(instances);
		mPixels.SetNum(mInstanceComponent->GetInstanceCount(), false);
	}
}

void UQPSignPixelInstanceManager::OnInstanceMoved(int32 oldIndex, int32 newIndex)
{
	// The last instance fills the gap that a removed instance leaves.
	mPixels[newIndex] = mPixels[oldIndex];
	const FPixel& moved = mPixels[newIndex];
	moved.Sign->Instances[moved.Index] = newIndex;
}

void UQPSignPixelInstanceManager::SetColorDataForPixelIndex(
	const FSignHandle& handle, int32 pixelIndex, const FLinearColor& color)
{
	if (!handle.Instances.IsValidIndex(pixelIndex))
	{
		UE_LOG(LogGame, Log, TEXT("Invalid Pixel Index: %i"), pixelIndex);
		return;
	}
	const float channels[] = {color.R, color.G, color.B};
	mInstanceComponent->SetCustomData(handle.Instances[pixelIndex], channels, true);
}
