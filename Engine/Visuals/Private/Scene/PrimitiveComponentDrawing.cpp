#include "Components/PrimitiveComponent.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Math/Vector4.h"

namespace
{
	void WriteValues(TArray<float>& data, int32 index, TArrayView<const float> values)
	{
		if (data.Num() < index + values.Num())
		{
			data.SetNumZeroed(index + values.Num());
		}
		for (int32 at = 0; at < values.Num(); ++at)
		{
			data[index + at] = values[at];
		}
	}
}

// Custom values for a component's materials. Worker threads call these functions, so they may only access their own component.

void UPrimitiveComponent::TakeOverDefaultPrimitiveData()
{
	TArray<float>& data = CustomPrimitiveDataInternal.Data;
	for (int32 index = data.Num(); index < CustomPrimitiveData.Data.Num(); ++index)
	{
		data.Add(CustomPrimitiveData.Data[index]);
	}
}

void UPrimitiveComponent::SetCustomPrimitiveDataValues(int32 index, TArrayView<const float> values)
{
	if (index >= 0)
	{
		TakeOverDefaultPrimitiveData();
		WriteValues(CustomPrimitiveDataInternal.Data, index, values);
		MarkRenderDynamicDataDirty();
	}
}

void UPrimitiveComponent::SetDefaultCustomPrimitiveDataValues(int32 index, TArrayView<const float> values)
{
	if (index >= 0)
	{
		WriteValues(CustomPrimitiveData.Data, index, values);
		SetCustomPrimitiveDataValues(index, values);
	}
}

void UPrimitiveComponent::SetCustomPrimitiveDataFloat(int32 index, float value)
{
	SetCustomPrimitiveDataValues(index, {&value, 1});
}

void UPrimitiveComponent::SetCustomPrimitiveDataVector3(int32 index, FVector value)
{
	const float values[] = {float(value.X), float(value.Y), float(value.Z)};
	SetCustomPrimitiveDataValues(index, values);
}

void UPrimitiveComponent::SetCustomPrimitiveDataVector4(int32 index, FVector4 value)
{
	const float values[] = {float(value.X), float(value.Y), float(value.Z), float(value.W)};
	SetCustomPrimitiveDataValues(index, values);
}

void UPrimitiveComponent::SetDefaultCustomPrimitiveDataFloat(int32 index, float value)
{
	SetDefaultCustomPrimitiveDataValues(index, {&value, 1});
}

UMaterialInstanceDynamic* UPrimitiveComponent::CreateDynamicMaterialInstance(int32 slot, UMaterialInterface* source, FName name)
{
	UMaterialInterface* const material = source ? source : GetMaterial(slot);
	UMaterialInstanceDynamic* instance = Cast<UMaterialInstanceDynamic>(material);
	if (!instance)
	{
		instance = UMaterialInstanceDynamic::Create(material, this, name);
	}
	if (instance)
	{
		SetMaterial(slot, instance);
	}
	return instance;
}

// Settings for drawing. They are only stored, because there is no renderer.

namespace
{
	template <typename Field, typename Value>
	bool Change(Field& field, const Value& value)
	{
		const bool changed = field != value;
		field = value;
		return changed;
	}
}

void UPrimitiveComponent::SetRenderCustomDepth(bool render)
{
	if (bRenderCustomDepth != render)
	{
		bRenderCustomDepth = render;
		MarkRenderStateDirty();
	}
}

void UPrimitiveComponent::SetCustomDepthStencilValue(int32 value)
{
	if (Change(CustomDepthStencilValue, FMath::Clamp(value, 0, 255)))
	{
		MarkRenderStateDirty();
	}
}

void UPrimitiveComponent::SetCustomDepthStencilWriteMask(ERendererStencilMask mask)
{
	if (Change(CustomDepthStencilWriteMask, mask))
	{
		MarkRenderStateDirty();
	}
}

void UPrimitiveComponent::SetCastShadow(bool cast)
{
	if (CastShadow != cast)
	{
		CastShadow = cast;
		MarkRenderStateDirty();
	}
}

void UPrimitiveComponent::SetCullDistance(float distance)
{
	if (Change(LDMaxDrawDistance, FMath::Max(distance, 0.f)))
	{
		CachedMaxDrawDistance = LDMaxDrawDistance;
		MarkRenderStateDirty();
	}
}
