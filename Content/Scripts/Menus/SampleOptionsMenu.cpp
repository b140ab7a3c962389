#include "SampleOptionsMenu.h"

#include "Blueprint/WidgetTree.h"
#include "Components/VerticalBox.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "SampleChoice.h"
#include "SampleListWindow.h"
#include "SampleWidgets.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsValueController.h"
#include "Settings/QPUserSetting.h"

void USampleOptionsMenu::Open(APlayerController* player)
{
	OpenPopup(player, INVTEXT("Options"), TEXT("Menu_Options"));
}

void USampleOptionsMenu::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	ListOptions();
}

void USampleOptionsMenu::ListOptions()
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	AddOptions(settings);
	OfferLanguages();
	OfferPreviewColors();
	if (!settings->IsInMainMenu() || GetWorld()->GetNetMode() == NM_Client)
	{
		AddOptions(GetWorld()->GetSubsystem<UQPAdvancedGameSettings>());
	}
}

void USampleOptionsMenu::Offer(
	const TCHAR* name, const TCHAR* caption, const TArray<FString>& options, int32 chosen, TFunction<void(int32)> choose)
{
	if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(name)))
	{
		choice->SetCaption(caption);
		choice->Offer(options,
			[choose](int32 index)
			{
				choose(index);
				UQPGameUserSettings::GetQPGameUserSettings()->SaveSettings();
			});
		choice->Show(chosen);
	}
}

void USampleOptionsMenu::OfferLanguages()
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	settings->SetLanguageData(Languages);
	TArray<FString> cultures;
	TArray<FString> names;
	for (const TPair<FString, FText>& language : settings->GetLanguageData())
	{
		cultures.Add(language.Key);
		names.Add(language.Value.ToString());
	}
	const auto offer =
		[&](const TCHAR* name, const TCHAR* caption, const FString& current, void (UQPGameUserSettings::*choose)(const FString&))
	{
		// The default culture comes from the operating system and may include a country: "en-US".
		const int32 known = cultures.IndexOfByPredicate(
			[&current](const FString& culture) { return current == culture || current.StartsWith(culture + TEXT("-")); });
		// The texts are in English if the game does not know the culture.
		const int32 chosen = known == INDEX_NONE && !current.IsEmpty() ? cultures.Find(TEXT("en")) : known;
		Offer(name, caption, names, chosen, [=](int32 index) { (settings->*choose)(cultures[index]); });
	};
	offer(
		TEXT("Language"), TEXT("Language"), UQPBlueprintFunctionLibrary::GetLanguage(), &UQPGameUserSettings::SetPrimaryLanguage);
	offer(TEXT("SecondLanguage"), TEXT("Second language"), settings->GetSecondaryLanguage(),
		&UQPGameUserSettings::SetSecondaryLanguage);
}

void USampleOptionsMenu::OfferPreviewColors()
{
	using FSettings = UQPGameUserSettings;
	FSettings* const settings = FSettings::GetQPGameUserSettings();
	TArray<FString> names;
	TArray<FVector> colors;
	for (const auto& [name, color] : PreviewColors)
	{
		names.Add(name);
		colors.Add(color);
	}
	const auto offer = [&](const TCHAR* name, const TCHAR* caption, const FVector& current, void (FSettings::*choose)(FVector))
	{
		const int32 chosen = colors.IndexOfByPredicate([&current](const FVector& color) { return color.Equals(current, 0.01); });
		Offer(name, caption, names, chosen,
			[=, this](int32 index)
			{
				(settings->*choose)(colors[index]);
				settings->ApplyHologramColoursToCollectionParameterInstance(this);
			});
	};
	offer(TEXT("BuildColor"), TEXT("Color for building"), settings->GetHologramBuildColor(), &FSettings::SetHologramColour);
	offer(TEXT("DismantleColor"), TEXT("Color for dismantling"), settings->GetHologramDismantleColor(),
		&FSettings::SetDismantleHologramColour);
	offer(TEXT("RefusedColor"), TEXT("Color for places where you cannot build"), settings->GetHologramInvalidColor(),
		&FSettings::SetInvalidPlacementHologramColour);
	offer(TEXT("WarningColor"), TEXT("Color for overlapping buildings"), settings->GetHologramSoftClearanceColor(),
		&FSettings::SetSoftClearanceHologramColour);
}

void USampleOptionsMenu::NativeDestruct()
{
	Revert();
	Super::NativeDestruct();
}

static void AddTitle(UWidgetTree& tree, UPanelWidget& list, TSubclassOf<UQPUserSettingCategory> category)
{
	AddText(tree, list, UQPCategory::GetCategoryName(TSubclassOf<UQPCategory>(category)));
}

void USampleOptionsMenu::AddOptions(IQPOptionInterface* options)
{
	UPanelWidget* const list = Cast<UPanelWidget>(GetWidgetFromName(TEXT("Entries")));
	if (!options || !list)
	{
		return;
	}
	Managers.Add(options);
	const AQPGameState* const game = AQPGameState::Find(GetWorld());
	if (!options->IsGlobalManager() && !(game && game->IsCreativeModeEnabled()))
	{
		AddText(*WidgetTree, *list, INVTEXT("If you change one of these rules, the world permanently becomes a creative world:"));
	}
	for (const FUserSettingCategoryMapping& page : options->GetCategorizedSettingWidgets(this, this))
	{
		AddTitle(*WidgetTree, *list, page.Category);
		for (const FUserSettingSubCategoryMapping& group : page.SubCategories)
		{
			AddTitle(*WidgetTree, *list, group.SubCategory);
			for (const TObjectPtr<UQPDynamicOptionsRow>& row : group.SettingWidgets)
			{
				Rows.Add(row);
				list->AddChild(row);
			}
		}
	}
}

void USampleOptionsMenu::Apply()
{
	for (const TScriptInterface<IQPOptionInterface>& options : Managers)
	{
		options->ApplyChanges();
	}
}

void USampleOptionsMenu::Revert()
{
	for (const TScriptInterface<IQPOptionInterface>& options : Managers)
	{
		options->RevertUnsavedChanges();
	}
}

void USampleOptionsMenu::Reset()
{
	// Does not reset the rules of the world, because they apply to all players.
	UQPGameUserSettings::GetQPGameUserSettings()->ResetAllSettingsToDefault();
	// The first four colors in the list are the defaults of these choices, in the same order.
	int32 color = 0;
	for (const TCHAR* const name : {TEXT("BuildColor"), TEXT("DismantleColor"), TEXT("RefusedColor"), TEXT("WarningColor")})
	{
		if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(name)))
		{
			choice->SetSelectedIndex(color++);
		}
	}
}

// Option rows. Each shows name and value, with two buttons.

static FString GetName(const UQPDynamicOptionsRow& row)
{
	return row.GetUserSetting()->DisplayName.ToString();
}

/** Converts the value of a slider to its displayed range. */
static FString GetShownValue(const FOptionRowData& slider, float value)
{
	const double range = double(slider.MaxValue) - slider.MinValue;
	const double share = range != 0 ? (value - slider.MinValue) / range : 0;
	const double unit = FMath::Pow(10., slider.MaxFractionalDigits);
	const double shown =
		FMath::RoundToDouble(FMath::Lerp(double(slider.MinDisplayValue), slider.MaxDisplayValue, share) * unit) / unit;
	return slider.ShowZeroAsOff && shown == 0 ? TEXT("off")
											  : FString::SanitizeFloat(shown, FMath::Min(slider.MaxFractionalDigits, 1));
}

static FString GetShownValue(const UQPOptionsValueController& chooser)
{
	const FVariant value = chooser.GetOptionInterface()->GetOptionDisplayValue(chooser.GetSettingIndentifier());
	if (chooser.GetOptionType() == EOptionType::OT_Slider && value.GetType() == EVariantTypes::Float)
	{
		return GetShownValue(chooser.GetOptionRowData(), value.GetValue<float>());
	}
	switch (value.GetType())
	{
	case EVariantTypes::Bool:
		return value.GetValue<bool>() ? TEXT("yes") : TEXT("no");
	case EVariantTypes::Int32:
	{
		const FString name = chooser.GetCurrentSelectionText().ToString();
		return name.IsEmpty() ? FString::FromInt(value.GetValue<int32>()) : name;
	}
	default:
		return UQPUserSettingApplyType::VariantAsString(value);
	}
}

static void ShowRow(UQPDynamicOptionsRow* row)
{
	if (const UQPOptionsValueController* const chooser = row->GetValueControllerWidget())
	{
		const TCHAR* const mark = row->IsPendingApply()     ? TEXT(" (not applied)")
								  : row->IsPendingRestart() ? TEXT(" (after a restart)")
															: TEXT("");
		ShowText(*row, TEXT("Text"), GetName(*row) + TEXT(": ") + GetShownValue(*chooser) + mark);
	}
}

static void Choose(UQPDynamicOptionsRow& row, bool increase)
{
	UQPOptionsValueController* const chooser = row.GetValueControllerWidget();
	if (!chooser || !chooser->IsOptionEditable())
	{
		return;
	}
	IQPOptionInterface& options = *chooser->GetOptionInterface();
	const FString& id = chooser->GetSettingIndentifier();
	const UQPUserSetting_Slider* const slider = Cast<UQPUserSetting_Slider>(row.GetUserSetting()->ValueSelector.Get());
	if (slider)
	{
		constexpr float Steps = 20.f;
		const float step = (slider->MaxValue - slider->MinValue) / Steps;
		options.SetFloatOptionValue(
			id, FMath::Clamp(options.GetFloatUIDisplayValue(id) + (increase ? step : -step), slider->MinValue, slider->MaxValue));
	}
	else if (options.GetOptionDisplayValue(id).GetType() == EVariantTypes::Bool)
	{
		options.SetBoolOptionValue(id, increase);
	}
	else if (const TArray<FIntegerSelection> entries = chooser->GetIntegerSelectionValues();
			 !entries.IsEmpty() && chooser->GetCurrentSelectionText().IsEmpty())
	{
		// The current value is no longer among the entries.
		options.SetIntOptionValue(id, entries[0].Value);
	}
	else
	{
		chooser->ChangeSelection(chooser->GetCurrentSelectionText(), increase);
	}
}

static void BeginRow(UQPDynamicOptionsRow* row)
{
	UPanelWidget* const place = Cast<UPanelWidget>(row->GetWidgetFromName(TEXT("Buttons")));
	for (const bool increase : {false, true})
	{
		USampleEntryButton* const button = row->WidgetTree->ConstructWidget<USampleEntryButton>();
		button->Init((increase ? TEXT("More ") : TEXT("Less ")) + GetName(*row), [row, increase] { Choose(*row, increase); });
		place->AddChild(button);
	}
	ShowRow(row);
}

static const FScriptBodyRegistration Begin(TEXT("Options.BeginRow"), MakeScriptBody(&BeginRow));
static const FScriptBodyRegistration Show(TEXT("Options.ShowRow"), MakeScriptBody(&ShowRow));
static const FScriptBodyRegistration Confirm(
	TEXT("Options.Apply"), MakeScriptBody([](USampleOptionsMenu* menu) { menu->Apply(); }));
