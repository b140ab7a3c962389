// List entries for the windows of tools that players hold.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Equipment/QPBoomBoxRemoteCallObject.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPObjectScanner.h"
#include "Equipment/QPResourceScanner.h"
#include "Equipment/QPTapeData.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Resources/QPPortableMiner.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SampleNewsDisplay.h"
#include "SampleWheel.h"

namespace
{
	constexpr const TCHAR* ResourceMenu = TEXT("Interface/Menu_Kinds");

	AQPHUD* FindHUD(const AQPEquipment* tool)
	{
		const AQPCharacterPlayer* const player = tool->IsLocalInstigator() ? tool->GetInstigatorCharacter() : nullptr;
		const AQPPlayerController* const controller = player ? player->GetQPPlayerController() : nullptr;
		return controller ? controller->GetHUD<AQPHUD>() : nullptr;
	}

	bool OpenMenu(AQPEquipment* tool, const TCHAR* window)
	{
		AQPHUD* const hud = FindHUD(tool);
		if (hud)
		{
			hud->OpenInteractUI(LoadSample<UQPInteractWidget>(window), tool);
		}
		return hud != nullptr;
	}

	void CloseResourceMenu(AQPResourceScanner* scanner)
	{
		const AQPHUD* const hud = FindHUD(scanner);
		UQPGameUI* const screen = hud ? hud->GetGameUI() : nullptr;
		if (UQPInteractWidget* const window =
				screen ? screen->GetInteractWidgetOfClass(LoadSample<UQPInteractWidget>(ResourceMenu)) : nullptr)
		{
			screen->PopWidget(window);
		}
	}

	TArray<TSubclassOf<UQPItemDescriptor>> FindKinds(const UQPInteractWidget* menu)
	{
		TArray<TSubclassOf<UQPItemDescriptor>> kinds;
		if (const AQPObjectScanner* const scanner = Cast<AQPObjectScanner>(menu->mInteractObject.Get()))
		{
			scanner->GetAvailableScannableDescriptors(kinds);
		}
		else
		{
			for (const TSubclassOf<UQPResourceDescriptor>& resource :
				CastChecked<AQPResourceScanner>(menu->mInteractObject.Get())->GetScannableResources())
			{
				kinds.Add(resource.Get());
			}
		}
		return kinds;
	}

	void TellKinds(USampleWheel* menu)
	{
		TArray<FString> names;
		for (const TSubclassOf<UQPItemDescriptor>& kind : FindKinds(menu))
		{
			names.Add(GetItemName(kind));
		}
		menu->ShowPlaces(names);
	}

	/** Called when the player presses a number key while the scanner's menu is open. */
	bool ChooseKind(UQPInteractWidget* menu, int32 index)
	{
		const TArray<TSubclassOf<UQPItemDescriptor>> kinds = FindKinds(menu);
		if (!kinds.IsValidIndex(index))
		{
			return false;
		}
		if (AQPObjectScanner* const scanner = Cast<AQPObjectScanner>(menu->mInteractObject.Get()))
		{
			scanner->SetScannableDescriptor(kinds[index]);
		}
		else
		{
			CastChecked<AQPResourceScanner>(menu->mInteractObject.Get())->SetResourceDescriptorToScanFor(kinds[index].Get());
		}
		return true;
	}

	void ListMusic(USampleListWindow* window)
	{
		const AQPEquipmentBoomBox* const equipment = window->GetThing<AQPEquipmentBoomBox>();
		AQPBoomBoxPlayer* const box = equipment ? equipment->GetBoomBoxPlayer() : nullptr;
		UQPBoomBoxRemoteCallObject* const ask = window->Ask<UQPBoomBoxRemoteCallObject>();
		if (!box || !ask)
		{
			return;
		}
		const TArray<FSongData> songs =
			box->GetCurrentTape() ? UQPTapeData::GetPlaylist(box->GetCurrentTape()) : TArray<FSongData>();
		const int32 song = box->GetCurrentSongIndex();
		window->Add(songs.IsValidIndex(song) ? songs[song].SongName.ToString() : TEXT("No song"),
			{{TEXT("Next song"), [=] { ask->Server_BeginNextSongSequence(box); }},
				{TEXT("Previous song"), [=] { ask->Server_BeginPreviousSongSequence(box); }}});
		window->Add(FString::Printf(TEXT("Volume %d"), FMath::RoundToInt(box->GetVolume() * 10)),
			{{TEXT("Louder"), [=] { ask->Server_SetVolumeNormalized(box, box->GetVolume() + 0.1f); }},
				{TEXT("Quieter"), [=] { ask->Server_SetVolumeNormalized(box, box->GetVolume() - 0.1f); }}});
		const EBoomBoxRepeatMode mode = box->GetRepeatMode();
		window->Add(mode == EBoomBoxRepeatMode::RepeatTape   ? TEXT("Repeats the tape")
					: mode == EBoomBoxRepeatMode::RepeatSong ? TEXT("Repeats the song")
															 : TEXT("Repeats nothing"),
			{{TEXT("Change repeat mode"), [=] { ask->Server_SetRepeatMode(box, EBoomBoxRepeatMode((int32(mode) + 1) % 3)); }}});
		TArray<TSubclassOf<UQPTapeData>> tapes;
		AQPUnlockSubsystem::Get(box)->GetUnlockedTapes(tapes);
		for (const TSubclassOf<UQPTapeData>& tape : tapes)
		{
			const FString title = UQPTapeData::GetTitle(tape).ToString();
			window->Add(tape == box->GetCurrentTape() ? title + TEXT(", inside") : title,
				{{TEXT("Play ") + title, [=]
					{
						ask->Server_BeginChangeTapeSequence(box, tape);
						ask->Server_BeginPlaySequence(box);
					}}});
		}
	}

	/** Settings of a hand drill that stands on the ground. */
	const FScriptBodyRegistration Drill(TEXT("HandDrill.ListSettings"),
		MakeScriptBody(
			[](const AQPPortableMiner* drill, USampleListWindow* window)
			{
				window->Add(TEXT("Take the drill and everything that it has mined"),
					{{TEXT("Pick up drill"), [=]
						{
							if (!window->GetBody()->GetInventory()->HasEnoughSpaceForStacks(USampleRequests::PackDrill(*drill)))
							{
								USampleNewsDisplay::Tell(window->GetOwningPlayer(),
									TEXT("Your inventory has no room for the drill and what it has mined"));
							}
							window->Ask()->Server_PickUpDrill();
						}}});
			}));
	const FScriptBodyRegistration OpenResources(TEXT("NodeScanner.OpenMenu"),
		MakeScriptBody([](AQPResourceScanner* scanner) { return OpenMenu(scanner, ResourceMenu); }));
	const FScriptBodyRegistration CloseResources(TEXT("NodeScanner.CloseMenu"), MakeScriptBody(CloseResourceMenu));
	const FScriptBodyRegistration MarkClusters(
		TEXT("NodeScanner.MarkClusters"), MakeScriptBody(
											  [](AQPResourceScanner* scanner, const TArray<FNodeClusterData>& clusters)
											  {
												  for (const FNodeClusterData& cluster : clusters)
												  {
													  scanner->CreateResourceNodeRepresentations(cluster);
												  }
											  }));
	const FScriptBodyRegistration Tell(TEXT("Scanner.TellKinds"), MakeScriptBody(TellKinds));
	const FScriptBodyRegistration Choose(TEXT("Scanner.ChooseKind"), MakeScriptBody(ChooseKind));
	const FScriptBodyRegistration OpenMusic(TEXT("MusicBox.OpenMenu"),
		MakeScriptBody([](AQPEquipmentBoomBox* box) { OpenMenu(box, TEXT("Interface/Window_MusicBox")); }));
	const FScriptBodyRegistration Music(TEXT("MusicBox.List"), MakeScriptBody(ListMusic));
}
