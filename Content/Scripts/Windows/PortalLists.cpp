// List entries for the windows of portals and calendars, and what portals tell those who look at them.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/QPBuildableCalendar.h"
#include "Environment/QPEventSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "SampleListWindow.h"
#include "SamplePortalRequests.h"

namespace
{
	FString GetName(AQPBuildablePortalBase& portal)
	{
		const FText name = portal.GetPortalName();
		return name.IsEmpty() ? portal.mDisplayName.ToString() : name.ToString();
	}

	FString TellState(AQPBuildablePortalBase& portal)
	{
		AQPBuildablePortalBase* const other = portal.GetLinkedPortal();
		const AQPBuildablePortal* const main = Cast<AQPBuildablePortal>(portal.IsA<AQPBuildablePortal>() ? &portal : other);
		return !other                         ? FString(TEXT("is not linked yet"))
			   : portal.IsPortalTraversable() ? TEXT("is open. Walk into its opening to get to ") + GetName(*other)
			   // Rounded, so that the text does not change all the time.
			   : main && main->IsProducing()
				   ? FString::Printf(TEXT("is heating up to open to %s: %d%%"), *GetName(*other),
						 FMath::FloorToInt(main->GetCurrentHeatUpProgress() * 10) * 10)
				   : FString::Printf(TEXT("is linked to %s, but does not heat up%s"), *GetName(*other),
						 main == other ? TEXT(". The window of that portal shows what is missing") : TEXT(""));
	}

	void ListLinks(USampleListWindow* window, AQPBuildablePortalBase* portal)
	{
		const auto getDistance = [portal](const AActor* other)
		{ return FVector::Dist(portal->GetActorLocation(), other->GetActorLocation()); };
		TArray<FQPPortalLinkCandidate> candidates;
		portal->PopulatePortalLinkCandidates(candidates);
		candidates.Sort([&](const FQPPortalLinkCandidate& a, const FQPPortalLinkCandidate& b)
			{ return getDistance(a.Portal) < getDistance(b.Portal); });
		TMap<FString, int32> numOfName;
		for (const FQPPortalLinkCandidate& candidate : candidates)
		{
			AQPBuildablePortalBase* const other = candidate.Portal;
			const FString name = TellApart(GetName(*other), numOfName);
			const FString place = FString::Printf(TEXT("%s, %.0f m"), *name, getDistance(other) / 100);
			switch (candidate.State)
			{
			case EQPPortalLinkCandidateState::Available:
				window->Add(place,
					{{TEXT("Link to ") + name, [=] { window->Ask<USamplePortalRequests>()->Server_Link(portal, other); }}});
				break;
			case EQPPortalLinkCandidateState::AlreadyLinked:
				window->Add(place + TEXT(": already linked to another portal"));
				break;
			case EQPPortalLinkCandidateState::HasNoPower:
				window->Add(place + TEXT(": no power"));
				break;
			default:
				break;
			}
		}
	}

	void ListPortal(AQPBuildablePortalBase* portal, USampleListWindow* window)
	{
		window->AddLine(GetName(*portal) + TEXT(" ") + TellState(*portal),
			{TEXT("Rename"), GetName(*portal),
				[=](const FString& line) { window->Ask<USamplePortalRequests>()->Server_Name(portal, line); }});
		if (portal->GetLinkedPortal())
		{
			window->Add(TEXT("Remove the link to choose another portal, or to save power"),
				{{TEXT("Remove link"), [=] { window->Ask<USamplePortalRequests>()->Server_Link(portal, nullptr); }}});
		}
		else
		{
			ListLinks(window, portal);
		}
		if (const AQPBuildablePortal* const main = Cast<AQPBuildablePortal>(portal))
		{
			ListItems(*window, main->GetFuelInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
			ListPockets(*window, main->GetFuelInventory(), TEXT("Put"));
		}
	}

	void ListCalendar(USampleListWindow* window)
	{
		AQPBuildableCalendar* const calendar = window->GetThing<AQPBuildableCalendar>();
		const AQPEventSubsystem* const events = AQPEventSubsystem::Get(window->GetWorld());
		if (!calendar || !events)
		{
			return;
		}
		bool hasDoor = false;
		for (int32 door = 1; door <= calendar->GetNumberOfSlotsInCalendar(); ++door)
		{
			if (!calendar->IsSlotOpened(door) && events->CanOpenCalendarSlot(EEvents::EV_Christmas, door))
			{
				hasDoor = true;
				window->Add(FString::Printf(TEXT("Door %d"), door),
					{{FString::Printf(TEXT("Open door %d"), door),
						[=] { window->Ask<USamplePortalRequests>()->Server_OpenDoor(calendar, door); }}});
			}
		}
		if (!hasDoor)
		{
			window->Add(TEXT("You cannot open another door today"));
		}
		ListItems(*window, calendar->GetInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
	}

	const FScriptBodyRegistration Portals(TEXT("Portal.ListSettings"), MakeScriptBody(&ListPortal));
	const FScriptBodyRegistration PortalState(
		TEXT("Portal.TellState"), MakeScriptBody([](AQPBuildablePortalBase* portal) { return TellState(*portal); }));
	const FScriptBodyRegistration Calendars(TEXT("Calendar.List"), MakeScriptBody(&ListCalendar));
}
