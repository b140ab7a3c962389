// Small functions for Blueprints: numbers, times, texts and data of components

#include "Common/QPUseState.h"
#include "Components/StaticMeshComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Volume.h"
#include "Internationalization/Internationalization.h"
#include "Map/QPMapMarker.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/ExpressionParser.h"
#include "Misc/FrameTime.h"
#include "Saving/QPVersionFunctionLibrary.h"

FString UQPBlueprintFunctionLibrary::Conv_IntToString(int64 number)
{
	return FString::Printf(TEXT("%lld"), number);
}

int32 UQPBlueprintFunctionLibrary::Conv_FrameTimeToInt(const FFrameTime& time)
{
	return time.GetFrame().Value;
}

FFrameTime UQPBlueprintFunctionLibrary::Conv_IntToFrameTime(int32 frame)
{
	return FFrameTime(frame);
}

int32 UQPBlueprintFunctionLibrary::GetMapMarkerID(const FMapMarker& mapMarker, bool& out_hasValidID)
{
	out_hasValidID = mapMarker.HasValidID();
	return mapMarker.MarkerID;
}

bool UQPBlueprintFunctionLibrary::EqualEqual_FMapMarkerFMapMarker(const FMapMarker& mapMarkerA, const FMapMarker& mapMarkerB)
{
	return mapMarkerA == mapMarkerB;
}

bool UQPBlueprintFunctionLibrary::EqualEqual_FrameTimeFrameTime(const FFrameTime& a, const FFrameTime& b)
{
	return a == b;
}

bool UQPBlueprintFunctionLibrary::NotEqual_FrameTimeFrameTime(const FFrameTime& a, const FFrameTime& b)
{
	return a != b;
}

float UQPBlueprintFunctionLibrary::LogX(float base, float value)
{
	return FMath::Loge(value) / FMath::Loge(base);
}

float UQPBlueprintFunctionLibrary::RoundFloatWithPrecision(float value, int32 MaximumFractionalDigits)
{
	const float factor = MaximumFractionalDigits >= 1 ? float(MaximumFractionalDigits) * 10.f : 1.f;
	return FMath::FloorToFloat(value * factor + 0.5f) / factor;
}

FString UQPBlueprintFunctionLibrary::SecondsToTimeString(float inSeconds)
{
	const int32 total = FMath::FloorToInt(inSeconds);
	return FString::Printf(TEXT("%02d:%02d:%02d"), total / 3600, total / 60 % 60, total % 60);
}

bool UQPBlueprintFunctionLibrary::SegmentIntersection(
	FVector SegmentBeginA, FVector SegmentEndA, FVector SegmentBeginB, FVector SegmentEndB)
{
	FVector crossing;
	return FMath::SegmentIntersection2D(SegmentBeginA, SegmentEndA, SegmentBeginB, SegmentEndB, crossing);
}

bool UQPBlueprintFunctionLibrary::VolumeEncompassesPoint(
	AVolume* volume, FVector inPoint, float& outDistanceToPoint, float sphereRadius)
{
	return IsValid(volume) && volume->EncompassesPoint(inPoint, sphereRadius, &outDistanceToPoint);
}

void UQPBlueprintFunctionLibrary::SortStrings(TArray<FString>& strings, bool sortAscending)
{
	strings.Sort(
		[sortAscending](const FString& a, const FString& b)
		{
			const int32 order = a.Compare(b, ESearchCase::IgnoreCase);
			return sortAscending ? order < 0 : order > 0;
		});
}

bool UQPBlueprintFunctionLibrary::EvaluateMathExpression(const FString& expression, FText& out_value)
{
	const TValueOrError<double, FExpressionError> value = FBasicMathExpressionEvaluator().Evaluate(*expression);
	if (value.IsValid())
	{
		out_value = FText::FromString(FString::SanitizeFloat(value.GetValue(), 0));
	}
	return value.IsValid();
}

FString UQPBlueprintFunctionLibrary::BuildSourceString(const FText& text)
{
	return text.BuildSourceString();
}

void UQPBlueprintFunctionLibrary::ChangeLanguage(const FString& cultureName)
{
	if (FInternationalization::Get().SetCurrentCulture(cultureName))
	{
		GConfig->SetString(TEXT("Internationalization"), TEXT("Culture"), *cultureName, GEngineIni);
		GConfig->Flush(false, GEngineIni);
	}
}

FString UQPBlueprintFunctionLibrary::GetLanguage()
{
	return FInternationalization::Get().GetCurrentCulture()->GetName();
}

FString UQPBlueprintFunctionLibrary::GetVersionString()
{
	return UQPVersionFunctionLibrary::GetVersionString();
}

bool UQPBlueprintFunctionLibrary::FileLoadString(const FString&, FString& String)
{
	String.Empty();
	return false;
}

void UQPBlueprintFunctionLibrary::UpdateUseState(FUseState& useState, TSubclassOf<UQPUseState> newState)
{
	useState.SetUseState(newState);
}

void UQPBlueprintFunctionLibrary::SetWaterCollisionSettings(UStaticMeshComponent* Target)
{
	check(Target);
	Target->SetCustomNavigableGeometry(EHasCustomNavigableGeometry::EvenIfNotCollidable);
	Target->SetCanEverAffectNavigation(true);
}

static float GetValue(const FCustomPrimitiveData& data, int32 index)
{
	return data.Data.IsValidIndex(index) ? data.Data[index] : -1.f;
}

float UQPBlueprintFunctionLibrary::GetPrimitiveDataFromIndex(int32 index, UPrimitiveComponent* component)
{
	return component ? GetValue(component->GetCustomPrimitiveData(), index) : -1.f;
}

float UQPBlueprintFunctionLibrary::GetPrimitiveDefaultDataFromIndex(int32 index, UPrimitiveComponent* component)
{
	return component ? GetValue(component->GetDefaultCustomPrimitiveData(), index) : -1.f;
}
