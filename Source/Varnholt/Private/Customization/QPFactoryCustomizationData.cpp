#include "Customization/QPFactoryCustomizationData.h"

#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPGameState.h"
#include "Serialization/Archive.h"
#include "UObject/CoreNet.h"

bool FFactoryCustomizationColorSlot::operator==(const FFactoryCustomizationColorSlot& other) const = default;

bool FFactoryCustomizationColorSlot::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	for (FLinearColor* const color : {&PrimaryColor, &SecondaryColor})
	{
		for (float* const value : {&color->R, &color->G, &color->B})
		{
			archive << *value;
		}
		color->A = archive.IsLoading() ? 1.f : color->A;
	}
	UObject* finish = PaintFinish.Get();
	map->SerializeObject(archive, UClass::StaticClass(), finish);
	if (archive.IsLoading())
	{
		PaintFinish = Cast<UClass>(finish);
	}
	outSuccess = true;
	return true;
}

bool FFactoryCustomizationData::operator==(const FFactoryCustomizationData& other) const
{
	return SwatchDesc == other.SwatchDesc && PatternDesc == other.PatternDesc && MaterialDesc == other.MaterialDesc &&
		   SkinDesc == other.SkinDesc && OverrideColorData == other.OverrideColorData && PatternRotation == other.PatternRotation;
}

void FFactoryCustomizationData::SetValue(int32 index, float value)
{
	if (Data.IsValidIndex(index))
	{
		Data[index] = value;
	}
}

void FFactoryCustomizationData::WriteColors(TArray<float>& data, const FFactoryCustomizationColorSlot& colors)
{
	float roughness = 1.f;
	float metallic = 0.f;
	bool hasForcedColor = false;
	FLinearColor forcedColor;
	if (colors.PaintFinish)
	{
		UQPFactoryCustomizationDescriptor_PaintFinish::GetPaintFinishSettings(
			colors.PaintFinish, roughness, metallic, hasForcedColor, forcedColor);
	}
	const auto setValue = [&data](int32 index, float value)
	{
		if (data.IsValidIndex(index))
		{
			data[index] = value;
		}
	};
	setValue(CustomizationValue::Metallic, metallic);
	setValue(CustomizationValue::Roughness, roughness);
	const auto setColor = [&setValue](int32 index, const FLinearColor& color)
	{
		setValue(index, color.R);
		setValue(index + 1, color.G);
		setValue(index + 2, color.B);
	};
	setColor(CustomizationValue::PrimaryColor, hasForcedColor ? forcedColor : colors.PrimaryColor);
	setColor(CustomizationValue::SecondaryColor, hasForcedColor ? forcedColor : colors.SecondaryColor);
}

void FFactoryCustomizationData::Initialize(const AQPGameState* gameState, int32 count)
{
	Data.Reset();
	Data.SetNumZeroed(count == -1 ? CustomizationValue::Extra + 1 + ExtraData.Num() : count);
	if (SwatchDesc)
	{
		ColorSlot = uint8(UQPFactoryCustomizationDescriptor::GetID(SwatchDesc));
	}
	const bool hasOwnColors = ColorSlot == FFactoryCustomizationColorSlot::CustomID || !gameState;
	SetColors(hasOwnColors ? OverrideColorData : gameState->GetBuildingColorDataForSlot(ColorSlot));

	const int32 pattern = UQPFactoryCustomizationDescriptor::GetID(PatternDesc);
	if (pattern != INDEX_NONE)
	{
		SetValue(CustomizationValue::Pattern, float(PatternRotation) * 0.1f + float(pattern));
	}
	const int32 material = UQPFactoryCustomizationDescriptor::GetID(MaterialDesc);
	if (material != INDEX_NONE)
	{
		SetValue(CustomizationValue::Material, float(material));
	}
	for (int32 index = 0; index < ExtraData.Num(); ++index)
	{
		SetValue(CustomizationValue::Extra + index, ExtraData[index]);
	}
	UpdateHasPowerData();
}

void FFactoryCustomizationData::UpdateHasPowerData()
{
	SetValue(CustomizationValue::HasPower, float(HasPower));
}

void FFactoryCustomizationData::InlineCombine(const FFactoryCustomizationData& other)
{
	const auto isNothing = [](int32 id) { return id == 0 || id == INDEX_NONE; };
	if (other.SwatchDesc)
	{
		SwatchDesc = other.SwatchDesc;
		OverrideColorData = other.OverrideColorData;
	}
	if (other.PatternDesc)
	{
		const bool clears = isNothing(UQPFactoryCustomizationDescriptor::GetID(other.PatternDesc));
		PatternDesc = clears ? nullptr : other.PatternDesc;
		PatternRotation = clears ? PatternRotation : other.PatternRotation;
	}
	if (other.MaterialDesc)
	{
		const bool clears = isNothing(UQPFactoryCustomizationDescriptor::GetID(other.MaterialDesc));
		MaterialDesc = clears ? nullptr : other.MaterialDesc;
	}
	if (other.SkinDesc)
	{
		const bool clears = UQPFactoryCustomizationDescriptor::GetID(other.SkinDesc) == INDEX_NONE;
		SkinDesc = clears ? nullptr : other.SkinDesc;
	}
	if (!other.ExtraData.IsEmpty())
	{
		ExtraData = other.ExtraData;
	}
}

void FFactoryCustomizationData::GetCustomizationArray(
	TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations) const
{
	out_customizations.Reset();
	for (UClass* const customization : {SwatchDesc.Get(), PatternDesc.Get(), MaterialDesc.Get(), SkinDesc.Get()})
	{
		if (customization)
		{
			out_customizations.Add(customization);
		}
	}
}
