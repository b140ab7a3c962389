// Rounds of two simulated players (SampleRound.h) for signs: the players build them on posts, walls and other signs, write on them, and
// paint a pixel sign. In between, they travel through portals, switch lamps, and open doors of the calendar.

#include "Blueprint/UserWidget.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/RichTextBlock.h"
#include "Components/WidgetComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/QPBuildableCalendar.h"
#include "Decor/QPBuildableLightSource.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "EngineUtils.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	// Locations relative to the middle of a floor that the player builds. A wall stands at one edge of the floor.

	const FVector Floor(0, 0, 0);
	const FVector BeforeFloor(-700, 0, 0);
	const FVector WallFoot(330, 0, 50);
	const FVector BehindWall(750, 0, 0);
	const FVector LabelOnWall(410, 0, 160);
	const FVector PixelsOnWall(410, -200, 160);
	const FVector Post(600, 900, 0);
	const FVector BeforePost(600, 1250, 0);
	const FVector PostTop(600, 900, 150);

	/** Place where both players build their signs, near enough for each of them to see the signs of the other. */
	const FVector Meadow(-2500, -6000, 0);
	constexpr double BetweenPlayers = 2800;
	/** Location of the building "base center", which one of the players builds. */
	const FVector Center(-5500, 0, 0);
	const FVector BesideCenter(-4600, 0, 0);
	const TCHAR* const Meadows = TEXT("Build_Portal");
	const TCHAR* const Lamps = TEXT("Build_FarPortal");
	constexpr int32 NumPlayers = 2;
	constexpr int32 PaintedPixel = 6;
	const FLinearColor NoColor = FLinearColor::Black;

	class FReadingRound : public FSampleRound
	{
	public:
		explicit FReadingRound(AQPPlayerController* player) : FSampleRound(player) { PlanReading(); }

	protected:
		/** Constructor for derived classes, which add their own steps. */
		FReadingRound(AQPPlayerController* player, const FVector& yard) : FSampleRound(player), Yard(yard) {}
		void PlanReading();
		/** Returns one string for each sign, with all that the sign shows: texts, icon numbers or pixels. */
		TArray<FString> ReadSigns() const;

		const FVector Yard = Meadow;
	};

	class FSignRound : public FReadingRound
	{
	public:
		explicit FSignRound(AQPPlayerController* player);

	protected:
		/** Constructor for derived classes, which add their own steps. */
		FSignRound(AQPPlayerController* player, const FVector& yard) : FReadingRound(player, yard) {}
		void PlanTravelling();
		/** Returns true once the sign's text element `element` shows `text`. Until then, types it and clicks `button`. */
		bool WriteOnSign(AQPBuildableWidgetSign* sign, const TCHAR* element, const FString& text, const TCHAR* button);

	private:
		template <typename T>
		T* FindSign(const FVector& place) const
		{
			constexpr double Near = 110;
			return FindNearest<T>(
				[&](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), Yard + place) < Near; });
		}
		AQPBuildableWidgetSign* FindBoard() const { return FindSign<AQPBuildableWidgetSign>(Post); }
		AQPBuildableWidgetSign* FindLabel() const { return FindSign<AQPBuildableWidgetSign>(LabelOnWall); }
		bool HasPiece(const TCHAR* recipe, const FVector& place) const;

		void PlanBuilding();
		void PlanWriting();
		void PlanCopying();
		void PlanPainting();
		void PlanCalendar();
		void PlanFeedingPortals();
		/** Returns true once the player has arrived at the other portal. */
		bool TakePortal(const TCHAR* from, const TCHAR* to);
	};

	/** Writes on the nearest sign, whoever has built it. */
	class FWritingRound : public FSignRound
	{
	public:
		explicit FWritingRound(AQPPlayerController* player);
	};
	class FTravellingRound : public FSignRound
	{
	public:
		explicit FTravellingRound(AQPPlayerController* player) : FSignRound(player, Meadow) { PlanTravelling(); }
	};

	const TSampleRoundCommand<FWritingRound> PlayWriting(
		TEXT("PlayWritingRound"), TEXT("Lets your character write a new text on the nearest sign."));
	const TSampleRoundCommand<FTravellingRound> PlayTravelling(
		TEXT("PlayTravellingRound"), TEXT("Lets your character travel through portals to the lamps and back."));
	const TSampleRoundCommand<FSignRound> PlaySigns(
		TEXT("PlaySignRound"), TEXT("Lets your character place signs on posts, on walls and on each other, write on them, copy "
									"them and paint them. For up to two players."));
	const TSampleRoundCommand<FReadingRound> PlayReading(
		TEXT("PlaySignReadingRound"), TEXT("Lets another player read the signs of PlaySignRound."));

	/** Returns the area where the player builds. Two players who joined one after the other get different areas. */
	FVector FindYard(const AQPPlayerController* player)
	{
		return Meadow + FVector(0, player->PlayerState->GetPlayerId() % 2 == 0 ? BetweenPlayers : 0, 0);
	}
}

TArray<FString> FReadingRound::ReadSigns() const
{
	TArray<FString> texts;
	const UWorld* const world = Player->GetWorld();
	const AQPSignSubsystem* const signs = AQPSignSubsystem::Get(world);
	for (const AQPBuildableWidgetSign* const sign : TActorRange<AQPBuildableWidgetSign>(world))
	{
		const UWidgetComponent* const picture = signs->GetWidgetByGUID(sign->GetCurrentSignGUID());
		const UQPSignPrefabWidget* const layout = picture ? Cast<UQPSignPrefabWidget>(picture->GetDrawnWidget()) : nullptr;
		FString text;
		for (const auto& [name, block] : layout ? layout->GetNameToTextWidgetMap() : TMap<FString, URichTextBlock*>())
		{
			text += block->GetText().ToString() + TEXT("|");
		}
		for (const auto& [name, icon] : layout ? layout->mPrefabSignData.IconElementData : TMap<FString, int32>())
		{
			text += FString::FromInt(icon) + TEXT("|");
		}
		texts.Add(text);
	}
	for (const AQPBuildablePixelSign* const sign : TActorRange<AQPBuildablePixelSign>(world))
	{
		FString text;
		for (int32 pixel = 0; pixel < sign->GetLinearSize(); ++pixel)
		{
			text += sign->GetColorOfPixel(pixel) == NoColor ? TEXT(".") : TEXT("#");
		}
		texts.Add(text);
	}
	texts.Sort();
	return texts;
}

void FReadingRound::PlanReading()
{
	Steps.Add({TEXT("goes to the signs"), [this]
		{
			// Distance to `middle` at which the player may stop, because other players may already stand in the middle.
			constexpr double Near = 500;
			const FVector middle = Meadow + FVector(1100, BetweenPlayers / 2, 0);
			return FVector::Dist2D(GetBody()->GetActorLocation(), middle) < Near || WalkTo(middle);
		}});
	Steps.Add({TEXT("reads what everybody has written"),
		[this]
		{
			// Waits until all signs have said "Ready" for some seconds, because other changes to their texts may arrive later.
			constexpr float UntilNothingNewComes = 6.f;
			int32 numDone = 0;
			for (const FString& text : ReadSigns())
			{
				numDone += text.Contains(TEXT("Ready"));
			}
			LookTime = numDone == NumPlayers ? LookTime + DeltaSeconds : 0.f;
			BePatient();
			return LookTime > UntilNothingNewComes;
		},
		[this] { return TEXT("reads ") + FString::Join(ReadSigns(), TEXT(" ")); }});
}

// Building signs and writing on them

FSignRound::FSignRound(AQPPlayerController* player) : FReadingRound(player, FindYard(player))
{
	PlanBuilding();
	PlanPainting();
	PlanCalendar();
	PlanTravelling();
	PlanWriting();
	PlanCopying();
	PlanReading();
}

bool FSignRound::HasPiece(const TCHAR* recipe, const FVector& place) const
{
	constexpr double Near = 150;
	const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(LoadClass<UQPRecipe>(nullptr, recipe));
	return AQPLightweightBuildableSubsystem::Get(Player->GetWorld())
		->GetRecords(type)
		.ContainsByPredicate([&](const FRuntimeBuildableInstanceData& piece)
			{ return piece.IsValid() && FVector::Dist2D(piece.Transform.GetLocation(), Yard + place) < Near; });
}

void FSignRound::PlanBuilding()
{
	static const TCHAR* const FloorRecipe = TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C");
	static const TCHAR* const WallRecipe = TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C");
	Steps.Add({TEXT("builds a floor"), [this]
		{
			Build(FloorRecipe, {{Yard + BeforeFloor, Yard + Floor}});
			return HasPiece(FloorRecipe, Floor);
		}});
	Steps.Add({TEXT("builds a wall"), [this]
		{
			Build(WallRecipe, {{Yard + BeforeFloor, Yard + WallFoot}});
			return HasPiece(WallRecipe, FVector(400, 0, 0));
		}});
	Steps.Add({TEXT("puts up a sign on a post"), [this]
		{
			Build(TEXT("/Game/Signs/Recipe_BuildSmallSign.Recipe_BuildSmallSign_C"),
				{{Yard + BeforePost, Yard + Post}, {Yard + BeforePost, Yard + PostTop}});
			return FindBoard() != nullptr;
		}});
	Steps.Add({TEXT("puts a label beside it"), [this]
		{
			const AQPBuildableWidgetSign* const board = FindBoard();
			const FVector edge = board->GetActorLocation() + board->GetActorForwardVector() * 140;
			Build(TEXT("/Game/Signs/Recipe_BuildLabel.Recipe_BuildLabel_C"), {{Yard + BeforePost, edge}});
			return FindSign<AQPBuildableWidgetSign>(Post + board->GetActorForwardVector() * 225) != nullptr;
		}});
	Steps.Add({TEXT("puts a label on the wall"), [this]
		{
			Build(TEXT("/Game/Signs/Recipe_BuildLabel.Recipe_BuildLabel_C"), {{Yard + BehindWall, Yard + LabelOnWall}});
			return FindLabel() != nullptr;
		}});
	Steps.Add({TEXT("puts a pixel sign on the wall"), [this]
		{
			Build(TEXT("/Game/Signs/Recipe_BuildPixelSign.Recipe_BuildPixelSign_C"),
				{{Yard + BehindWall + FVector(0, PixelsOnWall.Y, 0), Yard + PixelsOnWall}});
			return FindSign<AQPBuildablePixelSign>(PixelsOnWall) != nullptr;
		}});
}

void FSignRound::PlanPainting()
{
	Steps.Add({TEXT("paints a pixel"), [this]
		{
			constexpr float Moment = 1.f;
			const AQPBuildablePixelSign* const sign = FindSign<AQPBuildablePixelSign>(PixelsOnWall);
			if (!TakePaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red"))))
			{
				return false;
			}
			LookTime += DeltaSeconds;
			if (WalkTo(Yard + BehindWall + FVector(0, PixelsOnWall.Y, 0)))
			{
				// GetPixelTransform returns a location in front of the sign. The player has to aim at the surface of the sign instead.
				const FVector local =
					sign->GetActorTransform().InverseTransformPosition(sign->GetPixelTransform(PaintedPixel).GetLocation());
				LookAt(sign->GetActorTransform().TransformPosition(FVector(local.X, 5, local.Z + 5)));
				if (LookTime > Moment)
				{
					Tap(EKeys::LeftMouseButton);
				}
			}
			return sign->GetColorOfPixel(PaintedPixel) != NoColor;
		}});
}

bool FSignRound::WriteOnSign(AQPBuildableWidgetSign* sign, const TCHAR* element, const FString& text, const TCHAR* button)
{
	if (OpenWindow(sign) && IsTimeToTry())
	{
		WriteAndClick(text, button);
	}
	FPrefabSignData data;
	sign->GetSignPrefabData(data);
	return data.TextElementData.FindRef(element).Equals(text, ESearchCase::CaseSensitive);
}

// Other buildings: portals, lamps and a calendar

bool FSignRound::TakePortal(const TCHAR* from, const TCHAR* to)
{
	constexpr double Near = 1500;
	const auto* const entrance = FindMachine<AQPBuildablePortalBase>(TEXT("Portals"), from);
	const auto* const exit = FindMachine<AQPBuildablePortalBase>(TEXT("Portals"), to);
	const FVector middle(0, 0, 100);
	if (IsFirstTry())
	{
		Remembered = 0;
	}
	if (GetBody()->IsInPortal())
	{
		Hold(EKeys::W, false);
		return false;
	}
	// The player has arrived if they have walked into the entrance and are now near the exit.
	if (Remembered && FVector::Dist2D(GetBody()->GetActorLocation(), exit->GetActorLocation()) < Near)
	{
		return true;
	}
	// Walks in front of the portal first, then straight into it.
	const bool isBefore = WalkTo(entrance->GetActorTransform().TransformPosition(FVector(350, 0, 0)));
	if (!entrance->IsPortalTraversable())
	{
		// The portal has to heat up first, which takes longer on a busy server.
		BePatient();
	}
	else if (isBefore || Remembered)
	{
		Remembered = 1;
		LookAt(entrance->GetActorTransform().TransformPosition(middle));
		Hold(EKeys::W, true);
	}
	return false;
}

/** Adds steps that refuel the portals and their generators if they have no fuel left. */
void FSignRound::PlanFeedingPortals()
{
	for (const TCHAR* const end : {Meadows, Lamps})
	{
		Steps.Add({TEXT("sees that the portal has power"), [this, end]
			{
				constexpr double Near = 1000;
				const auto* const portal = FindMachine<AQPBuildablePortalBase>(TEXT("Portals"), end);
				auto* const burner = FindNearest<AQPBuildableGeneratorFuel>(
					[portal](const AActor* thing) { return thing->GetDistanceTo(portal) < Near; });
				if (!portal->HasPower() && Open(burner) && IsTimeToTry())
				{
					if (Count(burner->GetFuelInventory()) == 0 && !Click(TEXT("Put Dry Wood")))
					{
						GiveUp(TEXT("has no wood for the portal"));
					}
					// Needed only if the fuse has blown. Otherwise, there is no such button, and Click does nothing.
					Click(TEXT("Reset fuse"));
				}
				return portal->HasPower() && CloseWindow();
			}});
	}
	Steps.Add({TEXT("sees that the portal heats up"), [this]
		{
			const auto* const portal = FindMachine<AQPBuildablePortal>(TEXT("Portals"), Meadows);
			const bool isWarm = portal->GetCurrentHeatUpProgress() > 0;
			if (!isWarm && Open(portal) && Reads(TEXT("Waits for Boost Cell")) && IsTimeToTry() && !Click(TEXT("Put Boost Cell")))
			{
				GiveUp(TEXT("has no cells for the portal"));
			}
			return isWarm && CloseWindow();
		}});
}

void FSignRound::PlanTravelling()
{
	Steps.Add({TEXT("sees that the portal leads to the lamps"), [this]
		{
			const auto* const portal = FindMachine<AQPBuildablePortalBase>(TEXT("Portals"), Meadows);
			if (!portal)
			{
				GiveUp(TEXT("finds no portal"));
				return false;
			}
			if (!portal->GetLinkedPortal() && OpenWindow(portal) && IsTimeToTry())
			{
				Click(TEXT("Link to Lamps"));
			}
			return portal->GetLinkedPortal() && CloseWindow();
		}});
	PlanFeedingPortals();
	Steps.Add({TEXT("comes out at the lamps"), [this] { return TakePortal(Meadows, Lamps); }});
	Steps.Add({TEXT("switches the lamps"), [this]
		{
			const auto* const lamp = FindNearest<AQPBuildableLightSource>();
			if (IsFirstTry())
			{
				Remembered = lamp->IsLightEnabled();
			}
			const bool isDone = lamp->IsLightEnabled() != (Remembered != 0);
			if (!isDone && OpenWindow(FindMachine<AActor>(TEXT("Lights"), TEXT("Build_LightPanel"))) && IsTimeToTry())
			{
				Click(Remembered ? TEXT("Turn lamps off") : TEXT("Turn lamps on"));
			}
			return isDone && CloseWindow();
		}});
	Steps.Add({TEXT("sets a lamp"),
		[this]
		{
			constexpr int32 Dim = 40;
			constexpr int32 Bright = 90;
			const auto* const lamp = FindNearest<AQPBuildableLightSource>();
			const int32 brightness = FMath::RoundToInt(lamp->GetLightControlData().Intensity * 100);
			if (IsFirstTry())
			{
				Remembered = brightness == Dim ? Bright : Dim;
			}
			if (brightness != Remembered && OpenWindow(lamp) && IsTimeToTry())
			{
				WriteBeside(TEXT("Set brightness"), FString::FromInt(Remembered));
			}
			return brightness == Remembered && CloseWindow();
		},
		[this] { return FString::Printf(TEXT("lets a lamp shine with %d%%"), Remembered); }});
	Steps.Add({TEXT("comes out on the meadow"), [this] { return TakePortal(Lamps, Meadows); }});
}

void FSignRound::PlanCalendar()
{
	const auto find = [this] { return FindNearest<AQPBuildableCalendar>(); };
	Steps.Add({TEXT("sees the base center, with a calendar"), [this, find]
		{
			if (!find() && FindYard(Player.Get()) == Meadow)
			{
				Build(TEXT("/Game/Building/Recipe_BaseCentre.Recipe_BaseCentre_C"), {{BesideCenter, Center}});
			}
			return find() != nullptr;
		}});
	Steps.Add({TEXT("opens a door of the calendar"), [this, find]
		{
			const AQPBuildableCalendar* const calendar = find();
			const int32 door = FindYard(Player.Get()) == Meadow ? 1 : 2;
			if (!calendar->IsSlotOpened(door) && OpenWindow(calendar) && IsTimeToTry())
			{
				Click(FString::Printf(TEXT("Open door %d"), door));
			}
			return calendar->IsSlotOpened(door) && CloseWindow();
		}});
}

void FSignRound::PlanWriting()
{
	Steps.Add({TEXT("writes a title"), [this] { return WriteOnSign(FindBoard(), TEXT("Title"), Name, TEXT("WriteTitle")); },
		[this] { return FString::Printf(TEXT("writes \"%s\" on it"), *Name); }});
	Steps.Add(
		{TEXT("writes it larger"), [this] { return WriteOnSign(FindBoard(), TEXT("Title"), Name.ToUpper(), TEXT("WriteTitle")); },
			[this] { return FString::Printf(TEXT("makes that \"%s\""), *Name.ToUpper()); }});
	Steps.Add({TEXT("chooses a plate for its icon"), [this]
		{
			if (OpenWindow(FindBoard()) && IsTimeToTry())
			{
				Choose(TEXT("Icon"), TEXT("Iron Plate"));
			}
			FPrefabSignData data;
			FindBoard()->GetSignPrefabData(data);
			FIconData icon;
			UQPIconLibrary::GetIconDataForIconID(FindBoard(), data.IconElementData.FindRef(TEXT("Icon")), icon);
			return icon.ItemDescriptor.Get() == Plate().Get();
		}});
}

void FSignRound::PlanCopying()
{
	const auto press = [this](const AQPBuildableWidgetSign* sign, const FKey& key)
	{
		// Closes the window first, because the player cannot walk or turn while it is open.
		if (CloseWindow() && WalkTo(sign) && Sees(sign))
		{
			Hold(EKeys::LeftControl, true);
			Tap(key);
		}
	};
	Steps.Add({TEXT("copies the sign"), [this, press]
		{
			press(FindBoard(), EKeys::C);
			LookTime = HeldKeys.Contains(EKeys::C) ? 1.f : LookTime;
			return LookTime > 0.f && !HeldKeys.Contains(EKeys::C);
		}});
	Steps.Add({TEXT("pastes it on the label"), [this, press]
		{
			press(FindLabel(), EKeys::V);
			FPrefabSignData data;
			FindLabel()->GetSignPrefabData(data);
			return data.TextElementData.FindRef(TEXT("Title")).Equals(Name.ToUpper(), ESearchCase::CaseSensitive);
		}});
	Steps.Add({TEXT("writes that everything is ready"),
		[this] { return WriteOnSign(FindBoard(), TEXT("Text"), TEXT("Ready"), TEXT("WriteText")); }});
}

FWritingRound::FWritingRound(AQPPlayerController* player) : FSignRound(player, Meadow)
{
	const auto findSign = [this] { return FindNearest<AQPBuildableWidgetSign>(); };
	Steps.Add({TEXT("writes on a sign"), [this, findSign, text = FString::Printf(TEXT("%s was here %d"), *Name, FMath::Rand())]
		{
			if (!findSign())
			{
				GiveUp(TEXT("finds no sign"));
				return false;
			}
			return WriteOnSign(findSign(), TEXT("Title"), text, TEXT("WriteTitle"));
		}});
	Steps.Add({TEXT("leaves it at that"), [this] { return CloseWindow(); }});
}
