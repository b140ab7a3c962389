#include "Decor/Signs/QPSignTypeDescriptor.h"

#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Interface/QPIconLibrary.h"

TMap<FString, UObject*> UQPSignTypeDescriptor::GetIconElementNameMap() const
{
	TMap<FString, UObject*> icons;
	for (const auto& [name, icon] : mIconElementNameMap)
	{
		icons.Add(name, icon);
	}
	return icons;
}

bool UQPSignTypeDescriptor::IsValidElementName(const FString& name) const
{
	return mTextElementNameMap.Contains(name) || mIconElementNameMap.Contains(name);
}

bool UQPSignTypeDescriptor::IsBackground(const FString& elementName)
{
	return elementName.Equals(TEXT("{BG}Background"), ESearchCase::IgnoreCase);
}

bool UQPSignTypeDescriptor::IsIconOffered(const FString& elementName, const FIconData& icon)
{
	const bool isMaterial = icon.IconType == EIconType::ESIT_Material;
	return !icon.Hidden && icon.IconType != EIconType::ESIT_None && isMaterial == IsBackground(elementName);
}

TArray<TSoftClassPtr<UQPSignPrefabWidget>> UQPSignTypeDescriptor::GetLayouts(TSubclassOf<UQPSignTypeDescriptor> inClass)
{
	return inClass ? inClass.GetDefaultObject()->mPrefabArray : TArray<TSoftClassPtr<UQPSignPrefabWidget>>();
}

int32 UQPSignTypeDescriptor::FindLayout(
	TSubclassOf<UQPSignTypeDescriptor> inClass, const TSoftClassPtr<UQPSignPrefabWidget>& layout)
{
	return inClass ? inClass.GetDefaultObject()->mPrefabArray.Find(layout) : INDEX_NONE;
}

void UQPSignLibrary::GetCanvasDimensionsFromSignDescriptor(
	TSubclassOf<UQPSignTypeDescriptor> signDescriptor, FVector2D& out_canvasDimensions)
{
	if (signDescriptor)
	{
		out_canvasDimensions = signDescriptor.GetDefaultObject()->GetSignCanvasDimensions();
	}
}

void UQPSignLibrary::GetDefaultColorsFromSignDescriptor(TSubclassOf<UQPSignTypeDescriptor> signDescriptor,
	FLinearColor& out_foreground, FLinearColor& out_background, FLinearColor& out_auxiliary)
{
	if (signDescriptor)
	{
		const UQPSignTypeDescriptor& defaults = *signDescriptor.GetDefaultObject();
		out_foreground = defaults.GetDefaultForegroundColor();
		out_background = defaults.GetDefaultBackgroundColor();
		out_auxiliary = defaults.GetDefaultAuxiliaryColor();
	}
}

void UQPSignLibrary::GetTextElementNameMapFromSignDescriptor(
	TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, FString>& out_textElementMap)
{
	if (signDescriptor)
	{
		out_textElementMap = signDescriptor.GetDefaultObject()->GetTextElementNameMap();
	}
}

void UQPSignLibrary::GetTextElementLocMapFromSignDescriptor(
	TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, FText>& out_textElementMap)
{
	if (signDescriptor)
	{
		out_textElementMap = signDescriptor.GetDefaultObject()->GetTextElementLocTextMap();
	}
}

void UQPSignLibrary::GetIconElementNameMapFromSignDescriptor(
	TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, UObject*>& out_iconElementMap)
{
	if (signDescriptor)
	{
		out_iconElementMap = signDescriptor.GetDefaultObject()->GetIconElementNameMap();
	}
}

void UQPSignLibrary::GetPrefabLayoutsFromSignDescriptor(
	TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TArray<TSoftClassPtr<UQPSignPrefabWidget>>& out_prefabLayouts)
{
	if (signDescriptor)
	{
		out_prefabLayouts = UQPSignTypeDescriptor::GetLayouts(signDescriptor);
	}
}
