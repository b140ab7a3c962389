#include "SampleSignWindow.h"

#include "Blueprint/WidgetTree.h"
#include "Components/Image.h"
#include "Components/RichTextBlock.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "Engine/Texture2D.h"
#include "Materials/MaterialInterface.h"
#include "SampleChoice.h"
#include "SampleListWindow.h"
#include "SampleTextLine.h"
#include "SampleWidgets.h"

#include <iterator>

AQPBuildableWidgetSign* USampleSignWindow::GetSign() const
{
	AQPBuildableWidgetSign* const sign = Cast<AQPBuildableWidgetSign>(mInteractObject.Get());
	return IQPDismantleInterface::IsStillThere(sign) ? sign : nullptr;
}

static FPrefabSignData GetData(const AQPBuildableWidgetSign& sign)
{
	FPrefabSignData data;
	sign.GetSignPrefabData(data);
	return data;
}

namespace
{
	/** A background color that players can choose. */
	struct FSignColor
	{
		const TCHAR* Name;
		FLinearColor Color;
	};
	const FSignColor SignColors[] = {{TEXT("black"), FLinearColor::Black}, {TEXT("red"), FLinearColor::Red},
		{TEXT("green"), FLinearColor::Green}, {TEXT("blue"), FLinearColor::Blue}, {TEXT("white"), FLinearColor::White}};

	/** Name of the choice widget, and the sign element whose icon it sets. */
	const TPair<const TCHAR*, const TCHAR*> IconChoices[] = {
		{TEXT("Icon"), TEXT("Icon")}, {TEXT("Background"), TEXT("{BG}Background")}};

	/** Returns the entry for the color. Null for colors that players cannot choose, such as the default of the sign's type. */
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

static FString GetLayoutName(const TSoftClassPtr<UQPSignPrefabWidget>& layout)
{
	FString name = layout.GetAssetName();
	name.RemoveFromStart(TEXT("Layout_"));
	name.RemoveFromEnd(TEXT("_C"));
	return name;
}

static FString GetIconName(const UObject* context, int32 id)
{
	FIconData icon;
	UQPIconLibrary::GetIconDataForIconID(const_cast<UObject*>(context), id, icon);
	return id == 0 ? FString(TEXT("None")) : UQPIconLibrary::GetIconNameFromIconData(icon).ToString();
}

void USampleSignWindow::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	SetDefaultFocusWidget(GetWidgetFromName(TEXT("Line")));
	const AQPBuildableWidgetSign* const sign = GetSign();
	const FPrefabSignData data = sign ? GetData(*sign) : FPrefabSignData();
	SetShown(*this, TEXT("WriteText"), data.TextElementData.Contains(TEXT("Text")));
	for (const auto& [name, element] : IconChoices)
	{
		SetShown(*this, name, data.IconElementData.Contains(element));
	}
	if (sign)
	{
		OfferChoices();
	}
}

void USampleSignWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (!GetSign())
	{
		Close();
	}
	else
	{
		const FPrefabSignData data = GetData(*GetSign());
		ShowText(*this, TEXT("Sign"), TellOfSign(data));
		ShowChoices(data);
	}
}

FString USampleSignWindow::TellOfSign(const FPrefabSignData& data) const
{
	TArray<FString> parts;
	for (const auto& [name, text] : data.TextElementData)
	{
		parts.Add(FString::Printf(TEXT("%s \"%s\""), *name, *text));
	}
	for (const auto& [name, icon] : data.IconElementData)
	{
		// "{BG}" marks background elements.
		parts.Add(FString::Printf(TEXT("%s %s"), *name.Replace(TEXT("{BG}"), TEXT("")), *GetIconName(GetSign(), icon)));
	}
	parts.Add(TEXT("layout ") + GetLayoutName(data.PrefabLayout));
	const FSignColor* const color = FindColor(data.BackgroundColor);
	parts.Add(FString::Printf(TEXT("color %s, glow %d"), color ? color->Name : TEXT("custom"), int32(data.Emissive)));
	return FString::Join(parts, TEXT(", "));
}

void USampleSignWindow::Close()
{
	CloseWindow(*this);
}

// Player input

namespace
{
	/** Applies `change` to the sign's data and keeps all other values. */
	template <typename Function>
	void Change(const UQPPrefabSignInteract* window, Function&& change)
	{
		if (AQPBuildableWidgetSign* const sign = Cast<AQPBuildableWidgetSign>(window->mInteractObject.Get()))
		{
			FPrefabSignData data = GetData(*sign);
			// Leaves out the texts and icons that stay the same, because another player may change them at the same moment.
			data.TextElementData.Empty();
			data.IconElementData.Empty();
			change(data);
			sign->SetPrefabSignData(data);
		}
	}
}

FReply USampleSignWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("Line")));
	if (line && line->OpenKeyboard(event))
	{
		return FReply::Handled();
	}
	const FReply reply = Super::NativeOnKeyDown(geometry, event);
	return IsForTyping(event) ? FReply::Handled() : reply;
}

void USampleSignWindow::Write(const FString& element)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("Line")));
	if (!line || !GetSign())
	{
		return;
	}
	const FString text = line->GetText().ToString();
	const bool isNew = !text.Equals(KnownText);
	if (isNew)
	{
		SetElementText(element, text);
	}
	// Without a new text, the button starts the input, as in other windows. Otherwise, a double click would erase what it has written.
	KnownText = isNew ? FString() : GetData(*GetSign()).TextElementData.FindRef(element);
	line->SetText(FText::FromString(KnownText));
	isNew ? line->SetUserFocus(GetOwningPlayer()) : line->BeginToWrite();
}

static void Offer(const UUserWidget& window, const TCHAR* choice, const TArray<FString>& options, TFunction<void(int32)> choose)
{
	if (USampleChoice* const widget = Cast<USampleChoice>(window.GetWidgetFromName(choice)))
	{
		widget->Offer(options, MoveTemp(choose));
	}
}

void USampleSignWindow::OfferChoices()
{
	for (const auto& [name, element] : IconChoices)
	{
		if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(name)))
		{
			choice->OfferIcons(element, true, [this, element = element](int32 icon) { SetElementIconID(element, icon); });
		}
	}
	GetAvailablePrefabLayouts(Layouts);
	TArray<FString> names;
	for (const TSoftClassPtr<UQPSignPrefabWidget>& layout : Layouts)
	{
		names.Add(GetLayoutName(layout));
	}
	Offer(*this, TEXT("Layout"), names, [this](int32 index) { SetPrefabLayout(Layouts[index]); });
	names.Reset();
	for (const FSignColor& color : SignColors)
	{
		names.Add(color.Name);
	}
	Offer(*this, TEXT("Color"), names,
		[this](int32 index)
		{
			Change(this,
				[index](FPrefabSignData& data)
				{
					data.BackgroundColor = SignColors[index].Color;
					data.ForegroundColor =
						data.BackgroundColor == FLinearColor::White ? FLinearColor::Black : FLinearColor::White;
				});
		});
	Offer(*this, TEXT("Glow"), {TEXT("none"), TEXT("weak"), TEXT("strong"), TEXT("very strong")},
		[this](int32 index) { Change(this, [index](FPrefabSignData& data) { data.Emissive = float(index); }); });
}

void USampleSignWindow::ShowChoices(const FPrefabSignData& data) const
{
	for (const auto& [name, element] : IconChoices)
	{
		if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(name)))
		{
			choice->ShowIcon(data.IconElementData.FindRef(element));
		}
	}
	const auto show = [this](const TCHAR* name, int32 chosen)
	{
		if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(name)))
		{
			choice->Show(chosen);
		}
	};
	show(TEXT("Layout"), Layouts.Find(data.PrefabLayout));
	const FSignColor* const color = FindColor(data.BackgroundColor);
	show(TEXT("Color"), color ? int32(color - SignColors) : INDEX_NONE);
	show(TEXT("Glow"), int32(data.Emissive));
}

namespace
{
	const FScriptBodyRegistration SetLayout(
		TEXT("Sign.SetLayout"), MakeScriptBody([](UQPPrefabSignInteract* self, const TSoftClassPtr<UQPSignPrefabWidget>& layout)
									{ Change(self, [&](FPrefabSignData& data) { data.PrefabLayout = layout; }); }));
	const FScriptBodyRegistration SetText(
		TEXT("Sign.SetText"), MakeScriptBody([](UQPPrefabSignInteract* self, const FString& element, const FString& text)
								  { Change(self, [&](FPrefabSignData& data) { data.TextElementData.Add(element, text); }); }));
	const FScriptBodyRegistration SetIcon(
		TEXT("Sign.SetIcon"), MakeScriptBody([](UQPPrefabSignInteract* self, const FString& element, int32 icon)
								  { Change(self, [&](FPrefabSignData& data) { data.IconElementData.Add(element, icon); }); }));

	// Sign layouts. Each widget shows the element that has the widget's name.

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

	/** Returns the texts and icons that the layout shows, in order: "Iron / That way / Arrow" */
	FString TellWords(const AQPBuildableWidgetSign* sign)
	{
		const FPrefabSignData data = GetData(*sign);
		const UClass* const layout = data.PrefabLayout.LoadSynchronous();
		TArray<FString> parts;
		if (const UWidgetTree* const places = layout ? GetDefault<UQPSignPrefabWidget>(layout)->WidgetTree.Get() : nullptr)
		{
			places->ForEachWidget(
				[&](const UWidget* place)
				{
					const FString text = data.TextElementData.FindRef(place->GetName());
					const int32 icon = data.IconElementData.FindRef(place->GetName());
					if (!text.IsEmpty() || icon > 0)
					{
						parts.Add(text.IsEmpty() ? GetIconName(sign, icon) : text);
					}
				});
		}
		return FString::Join(parts, TEXT(" / "));
	}
	const FScriptBodyRegistration Words(TEXT("Sign.TellState"), MakeScriptBody(&TellWords));

	const FScriptBodyRegistration ListSpeed(TEXT("SpeedSign.List"),
		MakeScriptBody([](USampleListWindow* window) { window->Add(TEXT("Please drive slowly here.")); }));
}
