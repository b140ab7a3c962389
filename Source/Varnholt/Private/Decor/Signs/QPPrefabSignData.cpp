#include "Decor/Signs/QPPrefabSignData.h"

#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "UObject/CoreNet.h"

// Comparing and checking sign data

uint32 FPrefabSignData::GetGUID() const
{
	// The order of the elements must not affect the result.
	uint32 texts = 0;
	for (const auto& [name, text] : TextElementData)
	{
		texts += HashCombine(GetTypeHash(text), GetTypeHash(name));
	}
	uint32 icons = 0;
	for (const auto& [name, icon] : IconElementData)
	{
		icons += HashCombine(GetTypeHash(icon), GetTypeHash(name));
	}
	const auto hashColor = [](const FLinearColor& color)
	{
		return HashCombine(
			HashCombine(GetTypeHash(color.R), GetTypeHash(color.G)), HashCombine(GetTypeHash(color.B), GetTypeHash(color.A)));
	};
	const uint32 elements = HashCombine(
		HashCombine(GetTypeHash(PrefabLayout.ToSoftObjectPath()), texts), HashCombine(icons, hashColor(ForegroundColor)));
	const uint32 surface = HashCombine(HashCombine(hashColor(BackgroundColor), hashColor(AuxiliaryColor)),
		HashCombine(GetTypeHash(Emissive), GetTypeHash(Glossiness)));
	return HashCombine(HashCombine(elements, surface), PointerHash(SignTypeDesc.Get()));
}

bool FPrefabSignData::LooksLike(const FPrefabSignData& other) const
{
	if (PrefabLayout != other.PrefabLayout || SignTypeDesc != other.SignTypeDesc || ForegroundColor != other.ForegroundColor ||
		BackgroundColor != other.BackgroundColor || AuxiliaryColor != other.AuxiliaryColor || Emissive != other.Emissive ||
		Glossiness != other.Glossiness || TextElementData.Num() != other.TextElementData.Num() ||
		IconElementData.Num() != other.IconElementData.Num())
	{
		return false;
	}
	for (const auto& [name, text] : TextElementData)
	{
		const FString* const otherText = other.TextElementData.Find(name);
		if (!otherText || !text.Equals(*otherText, ESearchCase::CaseSensitive))
		{
			return false;
		}
	}
	for (const auto& [name, icon] : IconElementData)
	{
		const int32* const otherIcon = other.IconElementData.Find(name);
		if (!otherIcon || icon != *otherIcon)
		{
			return false;
		}
	}
	return true;
}

void FPrefabSignData::ClampNumbers()
{
	constexpr float Brightest = 3.f;
	const auto clamp = [](float& value, float most) { value = FMath::IsFinite(value) ? FMath::Clamp(value, 0.f, most) : 0.f; };
	for (FLinearColor* const color : {&ForegroundColor, &BackgroundColor, &AuxiliaryColor})
	{
		for (float* const channel : {&color->R, &color->G, &color->B, &color->A})
		{
			clamp(*channel, 1.f);
		}
	}
	clamp(Emissive, Brightest);
	clamp(Glossiness, 1.f);
}

// Network serialization. Received data can be invalid in any way.

static void SerializeSign(FArchive& archive, UPackageMap& map, AQPBuildableWidgetSign*& sign)
{
	UObject* object = sign;
	map.SerializeObject(archive, AQPBuildableWidgetSign::StaticClass(), object);
	sign = Cast<AQPBuildableWidgetSign>(object);
}

/** Serializes a count. A received count above the maximum sets the archive's error flag. */
static int32 SerializeCount(FArchive& archive, int32 count, int32 most)
{
	uint32 number = uint32(count);
	archive << number;
	if (number > uint32(most))
	{
		archive.SetError();
	}
	return archive.IsError() ? 0 : int32(number);
}

template <typename T>
static void SerializeElements(FArchive& archive, TMap<FString, T>& elements)
{
	const int32 count = SerializeCount(archive, elements.Num(), FPrefabSignData::MaxElements);
	if (!archive.IsLoading())
	{
		for (auto& [name, value] : elements)
		{
			FString key = name;
			archive << key << value;
		}
		return;
	}
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		FString name;
		T value{};
		archive << name << value;
		elements.Add(name, value);
	}
}

/** Serializes everything except the layout. */
static void SerializeSignData(FArchive& archive, FPrefabSignData& data)
{
	SerializeElements(archive, data.TextElementData);
	SerializeElements(archive, data.IconElementData);
	for (FLinearColor* const color : {&data.ForegroundColor, &data.BackgroundColor, &data.AuxiliaryColor})
	{
		archive << color->R << color->G << color->B;
		color->A = archive.IsLoading() ? 1.f : color->A;
	}
	archive << data.Emissive << data.Glossiness;
}

bool FClientSetSignData::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	AQPBuildableWidgetSign* sign = Sign;
	SerializeSign(archive, *map, sign);
	Sign = sign;
	FSoftObjectPath layout = SignData.PrefabLayout.ToSoftObjectPath();
	archive << layout;
	SignData.PrefabLayout = layout;
	SerializeSignData(archive, SignData);
	outSuccess = true;
	return true;
}

static void WriteAnswer(FArchive& archive, UPackageMap& map, AQPBuildableWidgetSign* sign)
{
	FPrefabSignData data;
	sign->GetSignPrefabData(data);
	int32 layout = UQPSignTypeDescriptor::FindLayout(sign->GetSignTypeDescriptor_Implementation(), data.PrefabLayout);
	SerializeSign(archive, map, sign);
	archive << layout;
	SerializeSignData(archive, data);
}

static void ReadAnswer(
	FArchive& archive, UPackageMap& map, TMap<TObjectPtr<AQPBuildableWidgetSign>, FPrefabSignData>& out_answers)
{
	AQPBuildableWidgetSign* sign = nullptr;
	int32 layout = INDEX_NONE;
	FPrefabSignData data;
	SerializeSign(archive, map, sign);
	archive << layout;
	SerializeSignData(archive, data);
	data.bFromServer = true;
	if (sign)
	{
		const TArray<TSoftClassPtr<UQPSignPrefabWidget>> layouts =
			UQPSignTypeDescriptor::GetLayouts(sign->GetSignTypeDescriptor_Implementation());
		data.PrefabLayout = layouts.IsValidIndex(layout) ? layouts[layout] : nullptr;
		out_answers.Add(sign, data);
	}
}

bool FSignRPC_Data::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	archive << bIsResponse;
	const int32 count = SerializeCount(archive, Signs.Num(), MaxSigns);
	outSuccess = true;
	if (archive.IsLoading())
	{
		Signs.Empty();
		SignToDataMap.Empty();
	}
	for (int32 index = 0; index < count && !archive.IsError() && outSuccess; ++index)
	{
		AQPBuildableWidgetSign* sign = archive.IsLoading() ? nullptr : Signs[index].Get();
		if (!bIsResponse)
		{
			SerializeSign(archive, *map, sign);
			if (archive.IsLoading() && sign)
			{
				Signs.Add(sign);
			}
		}
		else if (archive.IsLoading())
		{
			ReadAnswer(archive, *map, SignToDataMap);
		}
		else if (IsValid(sign))
		{
			WriteAnswer(archive, *map, sign);
		}
		else
		{
			outSuccess = false;
		}
	}
	return outSuccess;
}
