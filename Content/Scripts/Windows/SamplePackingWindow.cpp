#include "SamplePackingWindow.h"

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Framework/QPGameState.h"
#include "SamplePackingGame.h"
#include "SamplePackingRequests.h"

USamplePackingWindow::USamplePackingWindow() = default;
USamplePackingWindow::~USamplePackingWindow() = default;

void USamplePackingWindow::NativeConstruct()
{
	Round = nullptr;
	Super::NativeConstruct();
}

FEventReply USamplePackingWindow::Play(const TFunction<void(FPackingRound&)>& act)
{
	if (Round && !Round->IsOver())
	{
		const int32 before = Round->GetPoints();
		act(*Round);
		if (Round->GetPoints() > before)
		{
			// Sends the result after each gain, so that players who have to leave keep their points.
			Ask<USamplePackingRequests>()->Server_TellResult(Box, Round->GetDrops());
		}
	}
	return FEventReply(true);
}

FEventReply USamplePackingWindow::MoveLeft()
{
	return Play([](FPackingRound& round) { round.Move(-1); });
}

FEventReply USamplePackingWindow::MoveRight()
{
	return Play([](FPackingRound& round) { round.Move(1); });
}

FEventReply USamplePackingWindow::TurnCrate()
{
	return Play([](FPackingRound& round) { round.Turn(); });
}

FEventReply USamplePackingWindow::DropCrate()
{
	return Play([](FPackingRound& round) { round.Drop(); });
}

void USamplePackingWindow::ListBoxes()
{
	const ASamplePackingGame* const game = GetThing<ASamplePackingGame>();
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	if (!game || !state)
	{
		return;
	}
	Add(TEXT("Drop crates into the box. A full row disappears and gives 10 points, two rows at once 40, three rows 90"));
	const TArray<FMiniGameResult> results = state->GetTetrominoLeaderBoard();
	for (int32 index = 0; index < game->GetBoxes().Num(); ++index)
	{
		const FString name = game->GetBoxes()[index].Name;
		const FMiniGameResult* const best =
			results.FindByPredicate([&name](const FMiniGameResult& result) { return result.LevelName == name; });
		Add(best ? FString::Printf(TEXT("%s: best result %s with %d points"), *name, *best->PlayerName, best->Points)
				 : name + TEXT(": no result yet"),
			{{TEXT("Pack ") + name, [=, this]
				{
					Box = index;
					Round = MakeUnique<FPackingRound>(game->GetBoxes()[index]);
				}}});
	}
}

void USamplePackingWindow::List()
{
	if (!Round)
	{
		ListBoxes();
		return;
	}
	const FString points = FString::Printf(TEXT("%d points"), Round->GetPoints());
	if (Round->IsOver())
	{
		Add(Round->Draw() + TEXT("\nGame over: ") + points, {{TEXT("Other box"), [this] { Round = nullptr; }}});
		return;
	}
	Add(Round->Draw() + TEXT("\n") + points,
		{{TEXT("Further left"), [this] { MoveLeft(); }}, {TEXT("Further right"), [this] { MoveRight(); }},
			{TEXT("Rotate"), [this] { TurnCrate(); }}, {TEXT("Drop"), [this] { DropCrate(); }},
			{TEXT("Other box"), [this] { Round = nullptr; }}});
}

static const FScriptBodyRegistration ListGame(
	TEXT("Packing.List"), MakeScriptBody([](USamplePackingWindow* window) { window->List(); }));
