#pragma once

#include "BuildingPlayers.h"
#include "Containers/StringConv.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/WorldSettings.h"
#include "Misc/CoreGlobals.h"
#include "Misc/OutputDeviceRedirector.h"
#include "PressQueue.h"
#include "ScreenKeys.h"
#include "TestPlayer.h"

#include <string_view>

/** A `Press` command without the word "Press", such as "WalkTo Round Tank", and its result. */
struct FTyped
{
	const char* Command;
	/**
	 * Warning of the command, or text that appears on the screen within ten seconds after it. Null if the next command can follow at once.
	 */
	const char* Answer = nullptr;
};

/** A job that players have for a thing: how they do it, and what they get. The rows of most tables in this folder. */
struct FJob
{
	/** Name of the test case in CamelCase: the thing, and the job if it has several. */
	const char* Name;
	/** A building that is there already. Place and rotation are those of FTypingPlayersTest::Build(). */
	struct FBuilding
	{
		/** Path in the content folder, such as "Pipes/Build_RoundTank". */
		const char* Class;
		FVector2D Place;
		float Yaw = 0.f;
	};
	TArray<FBuilding> Buildings;
	/** Items in the player's inventory, such as {"Items/Desc_DryWood", 20}. */
	TArray<TPair<const char*, int32>> Items;
	TArray<FTyped> Commands;
	/** If not empty, the world is saved and loaded before these commands. */
	TArray<FTyped> CommandsAfterLoading = {};
};
inline void PrintTo(const FJob& job, std::ostream* out)
{
	*out << job.Name;
}

/** Ann has joined a dedicated server and plays with `Press` commands, as on the page for players. Building costs nothing. */
class FTypingPlayersTest : public FBuildingPlayersTest
{
protected:
	explicit FTypingPlayersTest(const TCHAR* map = TEXT("FlatGround"), EHost host = EHost::Dedicated)
		: FBuildingPlayersTest(map, host)
	{
		AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	}

	/** Places a building on the ground, `place` meters from Ann. New players look along the X axis. */
	AActor* Build(const char* path, const FVector2D& place, float yaw = 0.f)
	{
		const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
		return Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(UTF8_TO_TCHAR(path)), feet + FVector(place, 0) * 100, FRotator(0, yaw, 0));
	}
	void Give(const char* item, int32 count)
	{
		GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(count, LoadSample<UQPItemDescriptor>(UTF8_TO_TCHAR(item))));
	}
	/** Lets a player run the commands one after the other, and expects each answer. */
	void Play(const FNetMachine& player, const TArray<FTyped>& commands)
	{
		FWarnings warnings;
		FPressQueue queue;
		for (const FTyped& typed : commands)
		{
			SCOPED_TRACE(typed.Command);
			TArray<FString> words;
			FString(UTF8_TO_TCHAR(typed.Command)).ParseIntoArray(words, TEXT(" "));
			const std::string_view command = typed.Command;
			if (command == "E")
			{
				// On a bad connection, the server learns late where the player looks.
				Bench.Settle(0);
			}
			{
				TGuardValue<UWorld*> world(GWorld, player.GetWorld());
				player.Do([&] { queue.Add(words); });
			}
			// Waits run in longer frames, which make the longest tests faster.
			const float frame = command.starts_with("Wait ") ? 0.1f : Frame;
			while (!queue.IsEmpty())
			{
				Bench.Step(1, frame);
				TGuardValue<UWorld*> world(GWorld, player.GetWorld());
				player.Do([&] { queue.Tick(frame * GWorld->GetWorldSettings()->GetEffectiveTimeDilation()); });
			}
			if (command == "Click" || command.starts_with("Hold "))
			{
				// On a bad connection, players wait until they see the new building or tool.
				Bench.Settle(0);
			}
			const FString warning = Exchange(warnings.Text, FString());
			const bool isAnswered = typed.Answer && warning.Contains(UTF8_TO_TCHAR(typed.Answer));
			ASSERT_TRUE(isAnswered || warning.IsEmpty()) << warning << "\n" << ReadScreen(player);
			if (typed.Answer && !isAnswered)
			{
				ExpectOnScreen(Bench, player, UTF8_TO_TCHAR(typed.Answer));
			}
			if (HasFailure())
			{
				return;
			}
		}
	}
	void Play(const TArray<FTyped>& commands) { Play(Ann, commands); }
	/** Returns true if Ann can look around with the mouse. */
	bool CanLook()
	{
		constexpr double Clearly = 5;
		FVector eyes;
		FRotator before, after;
		GetController(Ann)->GetPlayerViewPoint(eyes, before);
		Ann.GetScreen().MoveMouse(FVector2D(200, 0));
		Bench.Step(Second / 4);
		GetController(Ann)->GetPlayerViewPoint(eyes, after);
		return !after.Equals(before, Clearly);
	}
	/** Saves the world and loads it again. All players return to it. */
	void SaveAndLoad()
	{
		for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
		{
			// The login, which takes some frames, has replaced the ID by that of this computer's user.
			client->GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(*GetState(*client)->GetPlayerName()));
		}
		const FString map = Bench.Server->GetOutermost()->GetName();
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Evening"));
		Bench.Server->ServerTravel(FString::Printf(TEXT("memory://%s?listen?loadgame=Evening"), *map));
		const UWorld* const before = Bench.Server.GetWorld();
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.Server.GetWorld() && Bench.Server.GetWorld() != before; }));
		const auto isAway = [this](const TUniquePtr<FNetMachine>& client)
		{
			const UNetConnection* const connection = Bench.GetConnection(*client);
			// Players who were sitting in a vehicle still do.
			return !connection || !connection->PlayerController || !GetState(*client) ||
				   !AQPCharacterPlayer::FindBody(GetController(*client)->GetPawn()) || GetController(*client)->IsRespawning();
		};
		ASSERT_TRUE(Bench.StepUntil([&] { return !Bench.Clients.ContainsByPredicate(isAway); }));
	}

	FNetMachine& Ann = Join(TEXT("Ann"));
	/** Length of the frames in which players type, in seconds. */
	float Frame = 1.f / Second;

private:
	/** Collects the reasons for which commands fail. */
	class FWarnings final : public FOutputDevice
	{
	public:
		FWarnings() { GLog->AddOutputDevice(this); }
		~FWarnings() override { GLog->RemoveOutputDevice(this); }
		void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override
		{
			if (verbosity <= ELogVerbosity::Warning && category == TEXT("LogScreen"))
			{
				Text += text;
			}
		}

		FString Text;
	};
};

/** Runs one FJob. PowerTest.cpp is an example of a table. */
class FJobsTest : public FTypingPlayersTest, public testing::WithParamInterface<FJob>
{
public:
	static std::string GetName(const testing::TestParamInfo<FJob>& info) { return info.param.Name; }

protected:
	void PlayJob()
	{
		for (const FJob::FBuilding& building : GetParam().Buildings)
		{
			Build(building.Class, building.Place, building.Yaw);
		}
		for (const TPair<const char*, int32>& item : GetParam().Items)
		{
			Give(item.Key, item.Value);
		}
		Play(GetParam().Commands);
		if (!HasFailure() && !GetParam().CommandsAfterLoading.IsEmpty())
		{
			SaveAndLoad();
			Play(GetParam().CommandsAfterLoading);
		}
	}
};
