#include "Settings/QPInputSettings.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Framework/QPGameplayTags.h"
#include "InputAction.h"
#include "Templates/Casts.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "VarnholtLog.h"

UQPInputSettings::UQPInputSettings()
{
	FQPGameplayTags::InitializeNativeTags();
}

const UQPInputSettings* UQPInputSettings::Get()
{
	return GetDefault<UQPInputSettings>();
}

UInputAction* UQPInputSettings::GetInputActionForTag(FGameplayTag Tag) const
{
	if (!Tag.IsValid())
	{
		UE_LOG(LogGame, Error, TEXT("UQPInputSettings::GetInputActionForTag - Invalid Tag Specified."));
		return nullptr;
	}
	const int32 index = mInputActionTagBindings.IndexOfByPredicate(
		[&Tag](const FInputActionTagBinding& candidate) { return candidate.GameplayTag == Tag; });
	if (index == INDEX_NONE)
	{
		return nullptr;
	}
	// The const_cast is only used to cache the loaded asset.
	FInputActionTagBinding& binding = const_cast<UQPInputSettings*>(this)->mInputActionTagBindings[index];
	if (!IsValid(binding.CachedInputAction))
	{
		const FAssetData asset = IAssetRegistry::GetChecked().GetAssetByObjectPath(binding.ObjectPath);
		if (!asset.IsValid())
		{
			UE_LOG(LogGame, Error,
				TEXT("UQPInputSettings::GetInputActionForTag - Input Action asset not found: \"%s\" - \"%s\"."),
				*binding.BindingName.ToString(), *binding.ObjectPath.ToString());
			return nullptr;
		}
		binding.CachedInputAction = Cast<UInputAction>(asset.GetAsset());
	}
	return binding.CachedInputAction;
}

bool UQPInputSettings::GetKeyTextureBinding(FKey Key, FQPKeyTextureBinding& out_Binding) const
{
	const FQPKeyTextureBinding* const binding =
		mKeyTextureBindings.FindByPredicate([&Key](const FQPKeyTextureBinding& candidate) { return candidate.Key == Key; });
	if (binding)
	{
		out_Binding = *binding;
	}
	return binding != nullptr;
}

bool UQPInputSettings::GetTagTextureBinding(FGameplayTag Key, FQPTagTextureBinding& out_Binding) const
{
	const FQPTagTextureBinding* const binding = mTagTextureBindings.FindByPredicate(
		[&Key](const FQPTagTextureBinding& candidate) { return Key.IsValid() && candidate.Tag == Key; });
	if (binding)
	{
		out_Binding = *binding;
	}
	return binding != nullptr;
}

// Updating the table of input actions

static bool IsInputAction(const FAssetData& asset)
{
	return asset.IsValid() && !asset.IsRedirector() && asset.AssetClassPath == UInputAction::StaticClass()->GetClassPathName();
}

void UQPInputSettings::PostInitProperties()
{
	Super::PostInitProperties();
	if (IsTemplate())
	{
		IAssetRegistry& registry = IAssetRegistry::GetChecked();
		registry.OnAssetAdded().AddUObject(this, &UQPInputSettings::OnAssetAdded);
		registry.OnAssetRemoved().AddUObject(this, &UQPInputSettings::OnAssetRemoved);
	}
}

void UQPInputSettings::SortBindings()
{
	mInputActionTagBindings.StableSort([](const FInputActionTagBinding& a, const FInputActionTagBinding& b)
		{ return a.BindingName.LexicalLess(b.BindingName); });
}

void UQPInputSettings::OnAssetAdded(const FAssetData& asset)
{
	if (IsInputAction(asset) && !mInputActionTagBindings.ContainsByPredicate([&asset](const FInputActionTagBinding& known)
									{ return known.BindingName == asset.AssetName; }))
	{
		CreateActionTagBinding(asset);
		SortBindings();
	}
}

void UQPInputSettings::OnAssetRemoved(const FAssetData& asset)
{
	if (IsInputAction(asset))
	{
		mInputActionTagBindings.RemoveAll(
			[&asset](const FInputActionTagBinding& known) { return known.BindingName == asset.AssetName; });
	}
}

void UQPInputSettings::CreateActionTagBinding(const FAssetData& asset)
{
	const FSoftObjectPath path = asset.GetSoftObjectPath();
	if (!mInputActionTagBindings.ContainsByPredicate(
			[&path](const FInputActionTagBinding& known) { return known.ObjectPath == path; }))
	{
		FInputActionTagBinding& binding = mInputActionTagBindings.AddDefaulted_GetRef();
		binding.BindingName = asset.AssetName;
		binding.ObjectPath = path;
	}
}

void UQPInputSettings::RefreshInputActionBindingArray()
{
	TArray<FAssetData> actions;
	IAssetRegistry::GetChecked().GetAssetsByClass(UInputAction::StaticClass()->GetClassPathName(), actions);
	TSet<FName> names;
	for (const FAssetData& action : actions)
	{
		names.Add(action.AssetName);
		FInputActionTagBinding* const known = mInputActionTagBindings.FindByPredicate(
			[&action](const FInputActionTagBinding& candidate) { return candidate.BindingName == action.AssetName; });
		if (known)
		{
			known->ObjectPath = action.GetSoftObjectPath();
		}
		else
		{
			CreateActionTagBinding(action);
		}
	}
	mInputActionTagBindings.RemoveAll(
		[&names](const FInputActionTagBinding& binding) { return !names.Contains(binding.BindingName); });
	SortBindings();
}
