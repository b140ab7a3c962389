#include "AssetRegistry/IAssetRegistry.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/StringConv.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerState.h"
#include "Misc/FileHelper.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

namespace
{
	/** Save of an older program, in which each saved class has an object. */
	const TCHAR* const Stored = TEXT("Tests/Varnholt/Saving/OldWorld.sav");

	void Copy(const FString& from, const FString& to)
	{
		TArray64<uint8> file;
		EXPECT_TRUE(FFileHelper::LoadFileToArray(file, *from)) << from;
		EXPECT_TRUE(FFileHelper::SaveArrayToFile(file, *to)) << to;
	}

	/** Returns true for classes whose objects are created by the world or by players. */
	bool IsCreatedByOthers(const UClass* type)
	{
		const UClass* const bases[] = {AQPSubsystem::StaticClass(), AGameModeBase::StaticClass(), AGameStateBase::StaticClass(),
			APlayerState::StaticClass(), AQPCharacterPlayer::StaticClass(), AQPEquipment::StaticClass()};
		for (const UClass* const base : bases)
		{
			if (type->IsChildOf(base))
			{
				return true;
			}
		}
		return false;
	}

	/** Spawns an actor of each saved class of the sample game that the world lacks. */
	void AddMissingKinds(FSavedWorld& world)
	{
		TSet<const UClass*> present;
		for (const AActor* const actor : TActorRange<AActor>(world))
		{
			present.Add(actor->GetClass());
		}
		TSet<FTopLevelAssetPath> found;
		IAssetRegistry::GetChecked().GetDerivedClassNames({AActor::StaticClass()->GetClassPathName()}, found);
		TArray<FString> names;
		for (const FTopLevelAssetPath& name : found)
		{
			names.Add(name.ToString());
		}
		names.Sort();
		int32 count = 0;
		for (const FString& name : names)
		{
			UClass* const type = name.StartsWith(TEXT("/Game/")) ? LoadClass<AActor>(nullptr, *name) : nullptr;
			if (type && !type->HasAnyClassFlags(CLASS_Abstract) && !present.Contains(type) &&
				type->ImplementsInterface(UQPSaveInterface::StaticClass()) && !IsCreatedByOthers(type))
			{
				SpawnApart(world, type, count++, FVector(50000, 50000, 100));
			}
		}
	}

	/** Records the stored save again. Begins with a camp in which the sample player has played every round. */
	void Record()
	{
		Copy(TEXT("Tests/Host/OlderCamp/Camp.sav"), GetSavePath(TEXT("Camp")));
		{
			FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Camp"));
			AddMissingKinds(world);
			world.Step(1.f / 32, 8);
			world.Save(TEXT("Built"));
		}
		// Stores the world as it is after loading. Otherwise, the test would report what loading itself changes.
		FSavedWorld(TEXT("Camp"), TEXT("?loadgame=Built")).Save(TEXT("Loaded"));
		for (const FString& loss : FSavedGame(TEXT("Built")).FindLostMembers(FSavedGame(TEXT("Loaded"))))
		{
			std::cout << "Changed by loading: " << TCHAR_TO_UTF8(*loss) << "\n";
		}
		Copy(GetSavePath(TEXT("Loaded")), Stored);
	}
}

TEST(OldWorld, LosesNoMember)
{
	Copy(Stored, GetSavePath(TEXT("Older")));
	FSavedWorld(TEXT("Camp"), TEXT("?loadgame=Older")).Save(TEXT("Newer"));
	for (const FString& loss : FSavedGame(TEXT("Older")).FindLostMembers(FSavedGame(TEXT("Newer"))))
	{
		ADD_FAILURE() << TCHAR_TO_UTF8(*loss);
	}
	if (std::getenv("RECORD_SAVE"))
	{
		Record();
	}
}
