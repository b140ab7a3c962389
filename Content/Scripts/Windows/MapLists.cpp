// Lists what is on the map, with directions, and the markers that players have set.

#include "Character/QPCharacterPlayer.h"
#include "CompassMarks.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "ListEntries.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleDecorRequests.h"
#include "SampleListWindow.h"
#include "SampleSignpost.h"

namespace
{
	const TCHAR* TellKind(ERepresentationType type)
	{
		switch (type)
		{
		case ERepresentationType::RT_Crate:
		case ERepresentationType::RT_DeathCrate:
		case ERepresentationType::RT_DismantleCrate:
			return TEXT("Belongings");
		case ERepresentationType::RT_Hub:
			return TEXT("Base Center");
		case ERepresentationType::RT_Player:
			return TEXT("Player");
		case ERepresentationType::RT_SpaceElevator:
			return TEXT("Delivery Tower");
		case ERepresentationType::RT_RadarTower:
			return TEXT("Radar Mast");
		case ERepresentationType::RT_Resource:
			return TEXT("Resource");
		case ERepresentationType::RT_Train:
			return TEXT("Train");
		case ERepresentationType::RT_TrainStation:
			return TEXT("Station");
		case ERepresentationType::RT_Vehicle:
			return TEXT("Vehicle");
		case ERepresentationType::RT_VehicleDockingStation:
			return TEXT("Truck Station");
		case ERepresentationType::RT_DronePort:
			return TEXT("Drone Port");
		case ERepresentationType::RT_Drone:
			return TEXT("Drone");
		case ERepresentationType::RT_Portal:
			return TEXT("Portal");
		default:
			return TEXT("Something");
		}
	}

	void ListMarkers(USampleListWindow* window, AQPMapManager* map)
	{
		AQPPlayerController* const player = window->GetOwningPlayer<AQPPlayerController>();
		const FVector place = window->GetBody()->GetActorLocation();
		window->AddLine(TEXT("Add a marker at your position"),
			{TEXT("Mark this place"), FString(),
				[=](const FString& line)
				{
					FMapMarker marker;
					FMapMarker added;
					marker.Name = line;
					marker.Location = place;
					marker.MapMarkerType = ERepresentationType::RT_Stamp;
					marker.CompassViewDistance = ECompassViewDistance::CVD_Far;
					if (!map->AddNewMapMarker(marker, added))
					{
						window->Tell(TEXT("There are too many markers. Remove one first."));
					}
				}});
		const FHighlightedMarker* const highlighted = map->FindHighlightedMarker(player->GetPlayerState<AQPPlayerState>());
		TArray<FMapMarker> markers;
		map->GetMapMarkers(markers);
		for (const FMapMarker& marker : markers)
		{
			const FString subject = FString::Printf(TEXT("marker %d"), marker.MarkerID + 1);
			const bool isShown = highlighted && highlighted->MarkerID == marker.MarkerID;
			window->Add(FString::Printf(TEXT("Marker %d: %s, %s%s"), marker.MarkerID + 1,
							marker.Name.IsEmpty() ? TEXT("no name") : *marker.Name, *TellWay(*window->GetBody(), marker.Location),
							isShown ? TEXT(", shown to everybody") : TEXT("")),
				{{TEXT("Show ") + subject, [=] { map->HighlightMapMarker(player, marker); }},
					{TEXT("Remove ") + subject, [=] { map->RemoveMapMarker(marker); }}, window->MakeFold(subject)});
			if (window->IsUnfolded(subject))
			{
				window->AddLine(TEXT("Name"), {TEXT("Rename ") + subject, marker.Name, [=](const FString& line) {
												   window->Ask<USampleDecorRequests>()->Server_NameMarker(marker.Location, line);
											   }});
				AddIconChoice(*window, TEXT("Icon"), marker.IconID,
					[=](int32 icon) { window->Ask<USampleDecorRequests>()->Server_SetMarkerIcon(marker.Location, icon); });
			}
		}
	}

	/** Lists what the player hides on the map. Types with the same name are shown and hidden together. */
	void ListHidden(USampleListWindow* window, AQPPlayerState* player)
	{
		const TArray<ERepresentationType> hidden = player->GetFilteredOutMapTypes();
		TMap<FString, TArray<ERepresentationType>> kinds;
		const UEnum* const types = StaticEnum<ERepresentationType>();
		for (int32 index = 0; index < types->NumEnums(); ++index)
		{
			const ERepresentationType type = ERepresentationType(types->GetValueByIndex(index));
			if (TellKind(type) != TellKind(ERepresentationType::RT_Default))
			{
				kinds.FindOrAdd(TellKind(type)).AddUnique(type);
			}
		}
		TArray<FString> names;
		TArray<FString> hiddenNames;
		TArray<TArray<ERepresentationType>> typesOfNames;
		for (const auto& [name, typesOfName] : kinds)
		{
			names.Add(name);
			typesOfNames.Add(typesOfName);
			if (hidden.Contains(typesOfName[0]))
			{
				hiddenNames.Add(name);
			}
		}
		AddToggles(
			*window,
			hiddenNames.IsEmpty() ? FString(TEXT("The map shows everything. Choose what to hide"))
								  : TEXT("The map hides ") + FString::Join(hiddenNames, TEXT(", ")),
			TEXT("Hide"), names, [&](int32 index) { return hiddenNames.Contains(names[index]); },
			[=](int32 index)
			{
				for (const ERepresentationType type : typesOfNames[index])
				{
					player->SetMapFilter(type, hidden.Contains(type));
				}
			});
	}

	/** Lists only the nearest icons on the map, because a railway alone may have hundreds. */
	void ListMarks(USampleListWindow* window, AQPMapManager* map)
	{
		constexpr int32 MostToList = 30;
		const AQPCharacterPlayer* const body = window->GetBody();
		const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(window->GetWorld());
		const FVector place = body->GetActorLocation();
		TArray<UQPActorRepresentation*> marks;
		if (manager)
		{
			manager->GetAllActorRepresentations(marks);
		}
		const AQPPlayerState* const player = window->GetOwningPlayer()->GetPlayerState<AQPPlayerState>();
		const TArray<ERepresentationType> hidden = player ? player->GetFilteredOutMapTypes() : TArray<ERepresentationType>();
		marks.RemoveAll(
			[&](const UQPActorRepresentation* mark)
			{
				return !mark->GetShouldShowOnMap() || hidden.Contains(mark->GetRepresentationType()) ||
					   mark->GetRealActor() == body || mark->GetRepresentationType() == ERepresentationType::RT_Stamp;
			});
		marks.Sort([&place](const UQPActorRepresentation& a, const UQPActorRepresentation& b)
			{ return FVector::DistSquared(a.GetActorLocation(), place) < FVector::DistSquared(b.GetActorLocation(), place); });
		for (int32 index = 0; index < FMath::Min(marks.Num(), MostToList); ++index)
		{
			UQPActorRepresentation* const mark = marks[index];
			const FString name = GetMarkName(*mark);
			window->Add(FString::Printf(TEXT("%s, %s"), name.IsEmpty() ? TellKind(mark->GetRepresentationType()) : *name,
				*TellWay(*body, mark->GetActorLocation())));
		}
		if (marks.Num() > MostToList)
		{
			window->Add(FString::Printf(TEXT("%d more are farther away"), marks.Num() - MostToList));
		}
	}

	/** Lists the places that have a name in the level. */
	void ListPlaces(USampleListWindow* window)
	{
		for (const ASampleSignpost* const post : TActorRange<ASampleSignpost>(window->GetWorld()))
		{
			window->Add(FString::Printf(
				TEXT("%s, %s"), *post->GetPlaceName().ToString(), *TellWay(*window->GetBody(), post->GetActorLocation())));
		}
	}

	void ListMap(USampleListWindow* window)
	{
		if (AQPMapManager* const map = AQPMapManager::Get(window->GetWorld()))
		{
			ListMarkers(window, map);
			if (AQPPlayerState* const player = window->GetOwningPlayer()->GetPlayerState<AQPPlayerState>())
			{
				ListHidden(window, player);
			}
			ListPlaces(window);
			ListMarks(window, map);
		}
	}

	const FScriptBodyRegistration Map(TEXT("Map.List"), MakeScriptBody(&ListMap));
}
