#include "SessionChoice.h"

#include "AssetRegistry/AssetData.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Blueprint/UserWidget.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Online/QPSessionSettings.h"
#include "Online/QPSessionSettingsModel.h"
#include "PressLine.h"
#include "SampleChoice.h"
#include "SampleWidgets.h"

/** Returns an editable model of the current session settings. */
static UQPSessionSettingsModel* MakeModel(UQPSessionSettings& settings)
{
	AQPGameMode* const game = settings.GetWorld()->GetAuthGameMode<AQPGameMode>();
	return settings.MakeSessionSettingsModel(game && !game->IsMainMenuGameMode() ? game : nullptr);
}

/** Returns true if the definition describes who can join the running game. For games from the command line, which have no session. */
static bool IsLikeGame(const UWorld& world, const USessionDefinition& definition)
{
	return definition.bJoinable == (world.GetNetMode() == NM_ListenServer);
}

void OfferSessions(UUserWidget& menu)
{
	USampleChoice* const choice = Cast<USampleChoice>(menu.GetWidgetFromName(TEXT("Players")));
	UQPSessionSettings* const settings = UGameInstance::GetSubsystem<UQPSessionSettings>(menu.GetGameInstance());
	const bool isHost = menu.GetWorld()->GetNetMode() != NM_Client;
	SetShown(menu, TEXT("Players"), isHost);
	if (!choice || !settings || !isHost)
	{
		return;
	}
	const UQPSessionSettingsModel* const chosen = MakeModel(*settings);
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByClass(USessionDefinition::StaticClass()->GetClassPathName(), assets);
	TArray<FString> names;
	TArray<FSessionProfilePath> profiles;
	int32 current = INDEX_NONE;
	for (const FAssetData& asset : assets)
	{
		USessionDefinition* const definition = Cast<USessionDefinition>(asset.GetAsset());
		for (const FSessionSettingsProfile& profile : definition ? definition->Profiles : TArray<FSessionSettingsProfile>())
		{
			const bool isCurrent = chosen->GetSessionDefinition() ? definition == chosen->GetSessionDefinition() &&
																		profile.Name == chosen->GetSessionProfile()
																  : IsLikeGame(*menu.GetWorld(), *definition);
			current = isCurrent ? names.Num() : current;
			names.Add(definition->DisplayName.ToString() + TEXT(": ") + profile.DisplayName.ToString());
			profiles.Add(settings->MakeSessionProfilePathFromDefinitionAndProfile(definition, profile));
		}
	}
	choice->Offer(names,
		[settings, profiles](int32 index)
		{
			USessionDefinition* const definition = settings->SessionDefinitionFromProfilePath(profiles[index]);
			// Only stores the choice for later games if this game already is like that. It would restart otherwise.
			const bool isForLater = !settings->GetActiveSessionDefinition() && IsLikeGame(*settings->GetWorld(), *definition);
			UQPSessionSettingsModel* const model =
				isForLater ? settings->MakeSessionSettingsModel(nullptr) : MakeModel(*settings);
			model->SetSessionDefinition(definition);
			model->SetSessionProfile(profiles[index]);
			if (model->RequiresSessionRestart())
			{
				ExpectTravel();
			}
			settings->ApplySettingsModel(model);
		});
	choice->Show(current);
}
