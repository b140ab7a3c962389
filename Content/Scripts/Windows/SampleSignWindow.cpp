#include "SampleSignWindow.h"

#include "Blueprint/WidgetTree.h"
#include "Components/EditableText.h"
#include "Components/Image.h"
#include "Components/RichTextBlock.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "Engine/Texture2D.h"
#include "Interface/QPGameUI.h"
#include "Materials/MaterialInterface.h"
#include "Player/QPPlayerController.h"
#include "SampleButtons.h"
#include "SampleListWindow.h"

#include <iterator>

AQPBuildableWidgetSign* USampleSignWindow::GetSign() const
{
	AQPBuildableWidgetSign* const sign = Cast<AQPBuildableWidgetSign>(mInteractObject.Get());
	return IsValid(sign) && !sign->GetIsDismantled() ? sign : nullptr;
}

static FPrefabSignData GetData(const AQPBuildableWidgetSign& sign)
{
	FPrefabSignData data;
	sign.GetSignPrefabData(data);
	return data;
}

namespace
{
	/** What the button offers, one after the other. */
	struct FSignColor
	{
		const TCHAR* Name;
		FLinearColor Color;
	};
	const FSignColor SignColors[] = {{TEXT("black"), FLinearColor::Black}, {TEXT("red"), FLinearColor::Red},
		{TEXT("green"), FLinearColor::Green}, {TEXT("blue"), FLinearColor::Blue}, {TEXT("white"), FLinearColor::White}};

	/** Null for one that the sign's type has brought. */
	const FSignColor* FindColor(const FLinearColor& color)
	{
		for (const FSignColor& known : SignColors)
		{
			if (known.Color == color)
			{
				return &known;
			}
		}
		return nullptr;
	}
}

// What the window shows.

void USampleSignWindow::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	SetDefaultFocusWidget(GetWidgetFromName(TEXT("Line")));
	const AQPBuildableWidgetSign* const sign = GetSign();
	const FPrefabSignData data = sign ? GetData(*sign) : FPrefabSignData();
	const auto show = [this](const TCHAR* button, bool isShown)
	{
		if (UWidget* const widget = GetWidgetFromName(button))
		{
			widget->SetVisibility(isShown ? ESlateVisibility::Visible : ESlateVisibility::Collapsed);
		}
	};
	show(TEXT("WriteText"), data.TextElementData.Contains(TEXT("Text")));
	show(TEXT("FindIcon"), data.IconElementData.Contains(TEXT("Icon")));
	show(TEXT("NextIcon"), data.IconElementData.Contains(TEXT("Icon")));
	show(TEXT("NextBackground"), data.IconElementData.Contains(TEXT("{BG}Background")));
}

void USampleSignWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (!GetSign())
	{
		Close();
	}
	else if (UTextBlock* const text = Cast<UTextBlock>(GetWidgetFromName(TEXT("Sign"))))
	{
		text->SetText(FText::FromString(TellOfSign()));
	}
}

FString USampleSignWindow::TellOfSign() const
{
	const FPrefabSignData data = GetData(*GetSign());
	TArray<FString> parts;
	for (const auto& [name, text] : data.TextElementData)
	{
		parts.Add(FString::Printf(TEXT("%s \"%s\""), *name, *text));
	}
	for (const auto& [name, icon] : data.IconElementData)
	{
		FIconData found;
		UQPIconLibrary::GetIconDataForIconID(GetSign(), icon, found);
		parts.Add(FString::Printf(TEXT("%s %s"), *name, *UQPIconLibrary::GetIconNameFromIconData(found).ToString()));
	}
	FString layout = data.PrefabLayout.GetAssetName();
	layout.RemoveFromStart(TEXT("Layout_"));
	layout.RemoveFromEnd(TEXT("_C"));
	parts.Add(TEXT("laid out as ") + layout);
	const FSignColor* const color = FindColor(data.BackgroundColor);
	parts.Add(FString::Printf(TEXT("on %s, glow %d"), color ? color->Name : TEXT("its own colour"), int32(data.Emissive)));
	return FString::Join(parts, TEXT(", "));
}

void USampleSignWindow::Close()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (UQPGameUI* const gameUI = player ? player->GetGameUI() : nullptr)
	{
		gameUI->PopWidget(this);
	}
}

// What the player chooses.

FString USampleSignWindow::TakeLine()
{
	UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line")));
	const FString text = line ? line->GetText().ToString() : FString();
	if (line)
	{
		line->SetText(FText());
		line->SetUserFocus(GetOwningPlayer());
	}
	return text;
}

FReply USampleSignWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	const FReply reply = Super::NativeOnKeyDown(geometry, event);
	return event.GetKey() == EKeys::Escape || event.GetKey().IsGamepadKey() ? reply : FReply::Handled();
}

void USampleSignWindow::Write(const TCHAR* element)
{
	SetElementText(element, TakeLine());
}

TArray<int32> USampleSignWindow::GetIcons(const FString& element) const
{
	TArray<int32> icons = {0};
	const AQPIconDatabaseSubsystem* const database = AQPIconDatabaseSubsystem::Get(GetWorld());
	for (const FIconData& icon : database ? database->GetAllIconData() : TArray<FIconData>())
	{
		if (UQPSignTypeDescriptor::IsIconOffered(element, icon))
		{
			icons.Add(icon.ID);
		}
	}
	return icons;
}

void USampleSignWindow::FindIcon()
{
	const FString name = TakeLine();
	for (const int32 id : GetIcons(TEXT("Icon")))
	{
		FIconData icon;
		UQPIconLibrary::GetIconDataForIconID(GetSign(), id, icon);
		if (id != 0 && UQPIconLibrary::GetIconNameFromIconData(icon).ToString().Contains(name))
		{
			SetElementIconID(TEXT("Icon"), id);
			return;
		}
	}
}

void USampleSignWindow::ChooseNextIcon(const TCHAR* element)
{
	if (GetSign())
	{
		const TArray<int32> icons = GetIcons(element);
		const int32 current = icons.Find(GetData(*GetSign()).IconElementData.FindRef(element));
		SetElementIconID(element, icons[(current + 1) % icons.Num()]);
	}
}

void USampleSignWindow::NextLayout()
{
	TArray<TSoftClassPtr<UQPSignPrefabWidget>> layouts;
	GetAvailablePrefabLayouts(layouts);
	if (GetSign() && !layouts.IsEmpty())
	{
		SetPrefabLayout(layouts[(layouts.Find(GetData(*GetSign()).PrefabLayout) + 1) % layouts.Num()]);
	}
}

void USampleSignWindow::NextColor()
{
	if (AQPBuildableWidgetSign* const sign = GetSign())
	{
		FPrefabSignData data = GetData(*sign);
		const FSignColor* const color = FindColor(data.BackgroundColor);
		data.BackgroundColor = (color && color + 1 != std::end(SignColors) ? color[1] : SignColors[0]).Color;
		data.ForegroundColor = data.BackgroundColor == FLinearColor::White ? FLinearColor::Black : FLinearColor::White;
		sign->SetPrefabSignData(data);
	}
}

void USampleSignWindow::NextGlow()
{
	if (AQPBuildableWidgetSign* const sign = GetSign())
	{
		FPrefabSignData data = GetData(*sign);
		data.Emissive = float((int32(data.Emissive) + 1) % 4);
		sign->SetPrefabSignData(data);
	}
}

namespace
{
	/** Changes one thing, and leaves the rest as it is. */
	template <typename Function>
	void Change(const UQPPrefabSignInteract* window, Function&& change)
	{
		if (AQPBuildableWidgetSign* const sign = Cast<AQPBuildableWidgetSign>(window->mInteractObject.Get()))
		{
			FPrefabSignData data = GetData(*sign);
			change(data);
			sign->SetPrefabSignData(data);
		}
	}
	const FScriptBodyRegistration SetLayout(
		TEXT("Sign.SetLayout"), MakeScriptBody([](UQPPrefabSignInteract* self, const TSoftClassPtr<UQPSignPrefabWidget>& layout)
									{ Change(self, [&](FPrefabSignData& data) { data.PrefabLayout = layout; }); }));
	const FScriptBodyRegistration SetText(
		TEXT("Sign.SetText"), MakeScriptBody([](UQPPrefabSignInteract* self, const FString& element, const FString& text)
								  { Change(self, [&](FPrefabSignData& data) { data.TextElementData.Add(element, text); }); }));
	const FScriptBodyRegistration SetIcon(
		TEXT("Sign.SetIcon"), MakeScriptBody([](UQPPrefabSignInteract* self, const FString& element, int32 icon)
								  { Change(self, [&](FPrefabSignData& data) { data.IconElementData.Add(element, icon); }); }));

	// The signs themselves: each widget shows the element of its name.

	void ShowIcon(UImage& image, UObject* icon)
	{
		if (UMaterialInterface* const material = Cast<UMaterialInterface>(icon))
		{
			image.SetBrushFromMaterial(material);
		}
		else
		{
			image.SetBrushFromTexture(Cast<UTexture2D>(icon));
		}
	}
	void ShowSign(UQPSignPrefabWidget* self)
	{
		const FPrefabSignData& data = self->mPrefabSignData;
		const AQPIconDatabaseSubsystem* const database = AQPIconDatabaseSubsystem::Get(self->GetWorld());
		TMap<FString, URichTextBlock*> texts;
		TMap<FString, UImage*> icons;
		self->WidgetTree->ForEachWidget(
			[&](UWidget* part)
			{
				URichTextBlock* const text = Cast<URichTextBlock>(part);
				UImage* const image = Cast<UImage>(part);
				if (text)
				{
					text->SetText(FText::FromString(data.TextElementData.FindRef(part->GetName())));
					text->SetColorAndOpacity(data.ForegroundColor);
					texts.Add(part->GetName(), text);
				}
				else if (image && data.IconElementData.Contains(part->GetName()))
				{
					ShowIcon(*image,
						database ? database->GetIconTextureFromIconID(data.IconElementData.FindRef(part->GetName())) : nullptr);
					icons.Add(part->GetName(), image);
				}
			});
		self->SetNameToTextWidgetMap(texts);
		self->SetNameToIconWidgetMap(icons);
	}
	const FScriptBodyRegistration ShowLayout(TEXT("SignLayout.Show"), MakeScriptBody(&ShowSign));

	const FScriptBodyRegistration ListSpeed(TEXT("SpeedSign.List"),
		MakeScriptBody([](USampleListWindow* window) { window->Add(TEXT("Drive slowly: people live here.")); }));
}
