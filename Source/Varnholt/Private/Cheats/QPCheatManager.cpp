#include "Cheats/QPCheatManager.h"

#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Items/QPVehicleDescriptor.h"
#include "Progression/QPGamePhase.h"

TArray<UCheatManagerExtension*> UQPCheatManager::GetCheatManagerExtensions() const
{
	TArray<UCheatManagerExtension*> extensions;
	extensions.Append(CheatManagerExtensions);
	return extensions;
}

// What the player sees.

AQPHUD* UQPCheatManager::GetHUD() const
{
	const APlayerController* const player = GetOuterAPlayerController();
	return player ? player->GetHUD<AQPHUD>() : nullptr;
}

void UQPCheatManager::Cheats()
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->ToggleCheatBoard();
	}
}

void UQPCheatManager::SelvoMode(bool enable)
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->SetSelvoMode(enable);
	}
}

bool UQPCheatManager::SelvoMode_Get() const
{
	return GetHUD() && GetHUD()->GetSelvoMode();
}

void UQPCheatManager::HiddenHUDMode(bool enable)
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->SetHiddenHUDMode(enable);
	}
}

bool UQPCheatManager::HiddenHUDMode_Get() const
{
	return GetHUD() && GetHUD()->GetHiddenHUDMode();
}

// What can be chosen.

FString IQPCheatBoardParameterFilter::GetPrettifiedClassName(UClass* type)
{
	FString name = type->GetName().Replace(TEXT("BP_"), TEXT(""));
	name.RemoveFromEnd(TEXT("_C"));
	return name;
}

FString IQPCheatBoardParameterFilter::GetPrettifiedAssetName(UObject* asset)
{
	return asset->GetName();
}

namespace
{
	class FGamePhaseFilter : public IQPCheatBoardParameterFilter
	{
	public:
		FString GetPrettifiedAssetName(UObject* asset) override
		{
			const UQPGamePhase* const phase = Cast<UQPGamePhase>(asset);
			return phase && !phase->mDisplayName.IsEmpty() ? phase->mDisplayName.ToString()
														   : IQPCheatBoardParameterFilter::GetPrettifiedAssetName(asset);
		}
	};

	/** Things that lie in a hand. */
	class FItemNameFilter : public IQPCheatBoardParameterFilter
	{
	public:
		FString GetPrettifiedClassName(UClass* type) override
		{
			const FString name = UQPItemDescriptor::GetItemName(type).ToString();
			return name.IsEmpty() ? IQPCheatBoardParameterFilter::GetPrettifiedClassName(type) : name;
		}
		bool IsClassFilteredOut(UClass* type) const override
		{
			static const TArray<const UClass*> others = {UQPBuildingDescriptor::StaticClass(),
				UQPVehicleDescriptor::StaticClass(), UQPFactoryCustomizationDescriptor::StaticClass(),
				UQPWildCardDescriptor::StaticClass(), UQPAnyUndefinedDescriptor::StaticClass(),
				UQPOverflowDescriptor::StaticClass(), UQPNoneDescriptor::StaticClass()};
			return UQPItemDescriptor::GetForm(type) != EResourceForm::RF_SOLID ||
				   others.ContainsByPredicate([type](const UClass* other) { return type->IsChildOf(other); });
		}
	};
}

FQPCheatBoardGlobalParameterFilter UQPCheatManager::GlobalParameterFilter_GamePhase() const
{
	FQPCheatBoardGlobalParameterFilter filter;
	filter.Filter = MakeShared<FGamePhaseFilter>();
	filter.BaseAssetType = UQPGamePhase::StaticClass();
	return filter;
}

FQPCheatBoardGlobalParameterFilter UQPCheatManager::GlobalParameterFilter_ItemDescriptor() const
{
	FQPCheatBoardGlobalParameterFilter filter;
	filter.Filter = MakeShared<FItemNameFilter>();
	filter.BaseClassType = UQPItemDescriptor::StaticClass();
	return filter;
}

// What the cheat board remembers.

const FCheatBoardParamSelectionData& UQPCheatManager::GetBoardSelection()
{
	return GetDefault<UQPCheatManager>()->mCheatBoardLastFilterValue;
}

void UQPCheatManager::SetBoardSelection(const FCheatBoardParamSelectionData& selection)
{
	UQPCheatManager* const defaults = GetMutableDefault<UQPCheatManager>();
	defaults->mCheatBoardLastFilterValue = selection;
	defaults->SaveConfig(CPF_Config);
}

FCheatBoardParamSelectionData UQPCheatManager::GetSelection(const UFunction* cheat, FName parameter)
{
	const FCheatBoardFunctionSelectionData* const remembered =
		GetDefault<UQPCheatManager>()->mLastRememberedFunctionSelections.Find(TSoftObjectPtr<UObject>(cheat));
	return remembered ? remembered->ParamSelections.FindRef(parameter) : FCheatBoardParamSelectionData();
}

void UQPCheatManager::SetSelection(const UFunction* cheat, FName parameter, const FCheatBoardParamSelectionData& selection)
{
	UQPCheatManager* const defaults = GetMutableDefault<UQPCheatManager>();
	const TSoftObjectPtr<UObject> key(cheat);
	auto& parameters = defaults->mLastRememberedFunctionSelections.FindOrAdd(key).ParamSelections;
	if (selection.IsEmpty())
	{
		parameters.Remove(parameter);
	}
	else
	{
		parameters.Add(parameter, selection);
	}
	if (parameters.IsEmpty())
	{
		defaults->mLastRememberedFunctionSelections.Remove(key);
	}
	defaults->SaveConfig(CPF_Config);
}
