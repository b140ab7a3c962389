#include "Buildables/QPColoredInstanceMeshProxy.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "HAL/IConsoleManager.h"
#include "VarnholtLog.h"

UQPColoredInstanceMeshProxy::UQPColoredInstanceMeshProxy()
{
	WorldPositionOffsetDisableDistance = 5000;
}

bool UQPColoredInstanceMeshProxy::ShouldBlockInstancing() const
{
	static const IConsoleVariable* const lumen =
		IConsoleManager::Get().FindConsoleVariable(TEXT("r.Lumen.DiffuseIndirect.Allow"));
	return mBlockInstancing || (mBlockInstancingWithLumen && lumen && lumen->GetInt() == 1);
}

void UQPColoredInstanceMeshProxy::BeginPlay()
{
	Super::BeginPlay();
	if (!GetStaticMesh() && !mBlockInstancing && GetOwner<AQPBuildable>())
	{
		UE_LOG(LogFactory, Warning,
			TEXT("AQPBuildableSubsystem::AddBuildable, A instanced proxy were added without a static mesh. Make sure this is "
				 "intended. Actor name: %s"),
			*GetOwner()->GetName());
	}
	SetInstanced(true);
}

void UQPColoredInstanceMeshProxy::SetInstanced(bool instanced)
{
	mWantsInstance = instanced;
	UpdateInstance();
}

void UQPColoredInstanceMeshProxy::OnRegister()
{
	Super::OnRegister();
	UpdateInstance();
}

void UQPColoredInstanceMeshProxy::OnUnregister()
{
	RemoveInstance();
	Super::OnUnregister();
}

void UQPColoredInstanceMeshProxy::OnVisibilityChanged()
{
	Super::OnVisibilityChanged();
	UpdateInstance();
}

void UQPColoredInstanceMeshProxy::OnHiddenInGameChanged()
{
	Super::OnHiddenInGameChanged();
	UpdateInstance();
}

bool UQPColoredInstanceMeshProxy::SetStaticMesh(UStaticMesh* mesh)
{
	const bool isAnother = Super::SetStaticMesh(mesh);
	if (isAnother)
	{
		RemoveInstance();
		UpdateInstance();
	}
	return isAnother;
}

bool UQPColoredInstanceMeshProxy::ShouldRender() const
{
	return !IsInstanced() && Super::ShouldRender();
}

void UQPColoredInstanceMeshProxy::UpdateInstance()
{
	const bool shouldHave =
		mWantsInstance && IsRegistered() && GetStaticMesh() && Super::ShouldRender() && !ShouldBlockInstancing();
	if (shouldHave == IsInstanced())
	{
		return;
	}
	if (!shouldHave)
	{
		RemoveInstance();
		return;
	}
	// Looks up the manager again, because the mesh or the materials may have changed since the component last had an instance.
	AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	mInstanceManager = subsystem ? subsystem->GetColoredInstanceManager(this) : nullptr;
	if (mInstanceManager)
	{
		mInstanceManager->AddInstance(GetComponentTransform(), mInstanceHandle, ChooseColorIndex(), mNumCustomDataFloats);
		if (!mShownValues.IsEmpty())
		{
			SendShownValues();
		}
		Super::OnVisibilityChanged();
	}
}

void UQPColoredInstanceMeshProxy::RemoveInstance()
{
	if (IsInstanced())
	{
		mInstanceManager->RemoveInstance(mInstanceHandle);
		mInstanceManager = nullptr;
		Super::OnVisibilityChanged();
	}
}

void UQPColoredInstanceMeshProxy::OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport)
{
	Super::OnUpdateTransform(flags, teleport);
	if (IsInstanced())
	{
		mInstanceManager->UpdateTransformForInstance(GetComponentTransform(), mInstanceHandle.HandleID);
	}
}

uint8 UQPColoredInstanceMeshProxy::ChooseColorIndex() const
{
	AQPBuildable* const buildable = GetOwner<AQPBuildable>();
	if (mBlockColoring)
	{
		return FFactoryCustomizationColorSlot::CustomID;
	}
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch =
		buildable ? buildable->GetCustomizationData_Native().SwatchDesc : nullptr;
	return swatch ? uint8(UQPFactoryCustomizationDescriptor::GetID(swatch)) : 0;
}

void UQPColoredInstanceMeshProxy::SetCustomizationData(const FFactoryCustomizationData& customizationData)
{
	if (TakesCustomization())
	{
		mInstanceHandle.ColorIndex = customizationData.ColorSlot;
		mInstanceHandle.CustomData = customizationData.Data;
		SendShownValues();
	}
}

void UQPColoredInstanceMeshProxy::SetShownValue(int32 index, float value)
{
	// Content may give the mesh fewer values, or -1 as the index of a value that its material does not read.
	if (index < 0 || index >= mNumCustomDataFloats)
	{
		return;
	}
	TPair<int32, float>* shown =
		mShownValues.FindByPredicate([index](const TPair<int32, float>& known) { return known.Key == index; });
	if (!shown)
	{
		shown = &mShownValues.Emplace_GetRef(index, 0.f);
	}
	shown->Value = value;
	SetCustomPrimitiveDataFloat(index, value);
	SendShownValues();
}

float UQPColoredInstanceMeshProxy::GetShownValue(int32 index) const
{
	const TPair<int32, float>* const shown =
		mShownValues.FindByPredicate([index](const TPair<int32, float>& known) { return known.Key == index; });
	return shown ? shown->Value : 0;
}

void UQPColoredInstanceMeshProxy::SendShownValues()
{
	if (!IsInstanced())
	{
		return;
	}
	TArray<float>& data = mInstanceHandle.CustomData;
	for (const auto& [index, value] : mShownValues)
	{
		if (data.Num() <= index)
		{
			data.SetNumZeroed(index + 1);
		}
		data[index] = value;
	}
	mInstanceManager->UpdateColorForInstanceFromDataArray(mInstanceHandle);
}

void UQPColoredInstanceMeshProxy::SetCustomData(const TArray<float>& data)
{
	mInstanceHandle.CustomData = data;
	if (IsInstanced())
	{
		mInstanceManager->UpdateColorForInstanceFromDataArray(mInstanceHandle);
		return;
	}
	for (int32 index = 0; index < data.Num(); ++index)
	{
		SetCustomPrimitiveDataFloat(index, data[index]);
	}
}

void UQPColoredInstanceMeshProxy::SetHasPowerData(float newHasPower)
{
	if (!TakesCustomization())
	{
		return;
	}
	// Also stores the value in the handle. Otherwise, it would be lost when the instance or its colors change.
	TArray<float>& data = mInstanceHandle.CustomData;
	data.SetNumZeroed(FMath::Max(data.Num(), CustomizationValue::HasPower + 1));
	data[CustomizationValue::HasPower] = newHasPower;
	if (IsInstanced())
	{
		mInstanceManager->SetHasPowerData(newHasPower, mInstanceHandle);
	}
}

void UQPColoredInstanceMeshProxy::SetUserDefinedData(const TArray<float>& userData)
{
	if (IsInstanced())
	{
		mInstanceManager->SetUserDefinedData(userData, mInstanceHandle);
	}
}
