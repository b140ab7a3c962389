#include "AlteredClient.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Framework/QPGameState.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "UObject/Class.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"

#include <limits>

// Calls that players may send to the server

namespace
{
	/** All values of a world that are saved or replicated, except those that belong to one player. */
	class FWorldRecord
	{
	public:
		FWorldRecord(UWorld* world, const APlayerController& player)
		{
			ForEachObjectWithOuter(world,
				[&](UObject* object)
				{
					if (!IsOwn(object, player))
					{
						Add(object);
					}
				});
		}

		/**
		 * Returns the properties that differ, such as "QPBuildableStorage.mInventory". The names contain the class and not the object,
		 * because all objects of a class move and age alike.
		 */
		TSet<FString> FindChanges(const FWorldRecord& before) const
		{
			TSet<FString> changes;
			for (const auto& [key, value] : Values)
			{
				const FValue* const old = before.Values.Find(key);
				if (!old || old->Text != value.Text)
				{
					changes.Add((old ? FString() : FString(TEXT("new "))) + value.Name);
				}
			}
			for (const auto& [key, value] : before.Values)
			{
				if (!Values.Contains(key))
				{
					changes.Add(TEXT("no more ") + value.Name);
				}
			}
			return changes;
		}

	private:
		struct FValue
		{
			FString Name;
			FString Text;
		};

		static bool IsOwn(UObject* object, const APlayerController& player)
		{
			const AActor* owner = object->IsA<AActor>() ? static_cast<AActor*>(object) : object->GetTypedOuter<AActor>();
			// Helper actors of the build gun have no class of their own.
			if (owner && owner->GetClass() == AActor::StaticClass())
			{
				return true;
			}
			while (owner && owner != &player && owner != player.PlayerState && owner != player.GetPawn())
			{
				owner = owner->GetOwner();
			}
			return owner != nullptr;
		}
		void Add(UObject* object)
		{
			const FString path = object->GetPathName();
			for (const FProperty* const property : TFieldIterator<FProperty>(object->GetClass()))
			{
				// These values change without any call, because machines and fluids move and the assistant speaks.
				const FString name = property->GetName();
				const bool isRestless = name.EndsWith(TEXT("Progress")) || name == TEXT("mIndicatorData") ||
										name == TEXT("mCurrentOutputIndex") || name == TEXT("mPlayedMessages") ||
										name == TEXT("mHasSupplementalCached");
				if (property->HasAnyPropertyFlags(CPF_SaveGame | CPF_Net) && !isRestless)
				{
					FValue value{object->GetClass()->GetName() + TEXT(".") + property->GetName(), FString()};
					for (int32 index = 0; index < property->ArrayDim; ++index)
					{
						property->ExportTextItem(
							value.Text, property->ContainerPtrToValuePtr<void>(object, index), nullptr, object, 0);
					}
					Values.Add(path + TEXT(".") + property->GetName(), MoveTemp(value));
				}
			}
		}

		TMap<FString, FValue> Values;
	};

	/** Calls that this test leaves out, with the reason. */
	const TMap<FString, const TCHAR*> Exceptions = {
		{TEXT("Server_ConstructHologram"),
			TEXT("a message without a preview in it ends the connection; the build gun's tests build")},
		{TEXT("Server_Suicide"), TEXT("it is tried by dying")},
		{TEXT("Server_StartRespawn"), TEXT("with it the dead come back")},
		{TEXT("Server_Respawn"), TEXT("with it the dead come back")},
		{TEXT("Server_FinishRespawn"), TEXT("with it the dead come back")},
		{TEXT("Server_ClientDoneRespawning"), TEXT("with it the dead come back")},
		{TEXT("ServerMove"), TEXT("the server makes the same moves: Moves")},
		{TEXT("ServerAcknowledgePossession"), TEXT("the body knows")},
	};

	/** Calls that work from anywhere, with the reason. The key is a function or a class. */
	const TMap<FString, const TCHAR*> FromAnywhere = {
		{TEXT("QPGameRulesRemoteCallObject"), TEXT("a window sets the rules of the game")},
		{TEXT("Server_SetCustomizationDataForSlot"), TEXT("a window chooses the colours that all buildings share")},
		{TEXT("Server_SetDefaultSwatchForBuildableGroup"), TEXT("a window chooses what new buildings look like")},
		{TEXT("Server_SetPublicTodoList"), TEXT("everybody's list stands on every screen")},
		{TEXT("Server_SetCreativeModeEnabled"), TEXT("a rule of the game")},
		{TEXT("Server_StoreProjectAssemblyLaunchSequenceValues"), TEXT("a scene that every machine plays")},
		{TEXT("Server_SetCategoryRecordData"), TEXT("a window sorts the blueprints that all share")},
	};

	const TMap<FString, const TCHAR*> ByTheDead = {
		{TEXT("QPGameRulesRemoteCallObject"), TEXT("the window would go on showing what was refused")},
		{TEXT("Server_SetCreativeModeEnabled"), TEXT("it comes with those")},
		{TEXT("Server_SetCategoryRecordData"), TEXT("so would this one")},
		{TEXT("Server_SetPublicTodoList"), TEXT("and everybody's list")},
	};

	class ServerCalls_Camp : public FJoinedPlayersTest
	{
	protected:
		ServerCalls_Camp() : FJoinedPlayersTest(TEXT("Camp")), Ann(Join(TEXT("Ann"))), Mallory(Join(TEXT("Mallory"))) {}

		AQPCharacterPlayer* OnServer(const FNetMachine& client) const
		{
			return AQPCharacterPlayer::FindBody(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		int64 CountRefused() const
		{
			return CastChecked<AQPPlayerControllerBase>(Bench.GetConnection(Mallory)->PlayerController)
				->GetServerCallLedger()
				.NumRefused;
		}

		/** Runs `call` for every server call that Mallory's client can send on the objects of a player. */
		void ForEachCall(const FNetMachine& owner, TFunctionRef<void(UObject*, UFunction*)> call) const
		{
			const APlayerController* const player = CastChecked<APlayerController>(Bench.GetConnection(owner)->PlayerController);
			TSet<UFunction*> known;
			TArray<TPair<UObject*, UFunction*>> calls;
			ForEachObjectWithOuter(Bench.Server,
				[&](UObject* object)
				{
					const AActor* const actor =
						object->IsA<AActor>() ? static_cast<AActor*>(object) : object->GetTypedOuter<AActor>();
					if (!actor || actor->GetNetConnection() != player->GetNetConnection())
					{
						return;
					}
					for (UFunction* const function : TFieldIterator<UFunction>(object->GetClass()))
					{
						UObject* const copy = Bench.FindCopy(Mallory, object);
						if (copy && function->HasAnyFunctionFlags(FUNC_NetServer) && !Exceptions.Contains(function->GetName()) &&
							!known.Contains(function))
						{
							known.Add(function);
							calls.Add({copy, function});
						}
					}
				});
			for (const auto& [target, function] : calls)
			{
				call(target, function);
			}
		}

		/**
		 * Sends a call with the arguments of an honest player who stands beside the objects. With `goesThere`, Mallory goes there first.
		 *
		 * @param owner   Player whose objects are passed as arguments. If null, only objects without an owner are passed.
		 */
		void Send(UObject* target, UFunction* function, const FNetMachine* owner, bool goesThere = false)
		{
			Thing = nullptr;
			AActor* const actor = target->IsA<AActor>() ? static_cast<AActor*>(target) : target->GetTypedOuter<AActor>();
			FStructOnScope arguments(function);
			for (const FProperty* const argument : TFieldIterator<FProperty>(function))
			{
				Fill(*argument, argument->ContainerPtrToValuePtr<void>(arguments.GetStructMemory()), owner);
			}
			if (Thing && goesThere)
			{
				// Waits until earlier calls have arrived, including those that were lost and are sent again.
				Bench.Step(48);
				Place(Thing->GetComponentsBoundingBox().GetCenter() + FVector(0, 0, 100));
			}
			actor->GetNetDriver()->ProcessRemoteFunction(
				actor, function, arguments.GetStructMemory(), nullptr, nullptr, target == actor ? nullptr : target);
		}

		void Place(const FVector& location)
		{
			OnServer(Mallory)->SetActorLocation(location);
			Bench.Step(16);
		}

		/** Sends all calls and returns what they change on the server, without the changes that happen anyway. */
		FString FindChanges(const FNetMachine& target, const FNetMachine* owner, const TMap<FString, const TCHAR*>& allowed = {})
		{
			constexpr int32 Frames = 16;
			const APlayerController& player = *Bench.GetConnection(Mallory)->PlayerController;
			const FWorldRecord first(Bench.Server, player);
			Bench.Step(Frames * 4);
			const FWorldRecord second(Bench.Server, player);
			ForEachCall(target,
				[&](UObject* object, UFunction* function)
				{
					if (!allowed.Contains(function->GetName()) && !allowed.Contains(function->GetOuter()->GetName()))
					{
						Send(object, function, owner);
					}
				});
			Bench.Step(Frames);
			TArray<FString> changes =
				FWorldRecord(Bench.Server, player).FindChanges(second).Difference(second.FindChanges(first)).Array();
			changes.Sort();
			return FString::Join(changes, TEXT(", "));
		}

		FNetMachine& Ann;
		FNetMachine& Mallory;

	private:
		void Fill(const FProperty& property, void* value, const FNetMachine* owner)
		{
			if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
			{
				number->IsFloatingPoint() ? number->SetFloatingPointPropertyValue(value, 1.)
										  : number->SetIntPropertyValue(value, int64(0));
			}
			else if (const FBoolProperty* const yes = CastField<FBoolProperty>(&property))
			{
				yes->SetPropertyValue(value, true);
			}
			else if (property.IsA<FStrProperty>())
			{
				*static_cast<FString*>(value) = TEXT("Spring");
			}
			else if (const FClassProperty* const type = CastField<FClassProperty>(&property))
			{
				const TArray<UClass*> types = FAlteredClient::FindTypes(type->MetaClass);
				UClass* const* const found =
					types.FindByPredicate([](const UClass* candidate) { return !candidate->HasAnyClassFlags(CLASS_Abstract); });
				type->SetObjectPropertyValue(value, found ? *found : nullptr);
			}
			else if (const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&property))
			{
				reference->SetObjectPropertyValue(value, FindNearest(*reference, owner));
			}
			else if (const FStructProperty* const members = CastField<FStructProperty>(&property))
			{
				for (const FProperty* const member : TFieldIterator<FProperty>(members->Struct))
				{
					Fill(*member, member->ContainerPtrToValuePtr<void>(value), owner);
				}
			}
			else if (const FArrayProperty* const list = CastField<FArrayProperty>(&property))
			{
				FScriptArrayHelper elements(list, value);
				elements.Resize(1);
				Fill(*list->Inner, elements.GetRawPtr(), owner);
			}
		}

		/** Returns an object of the owner, or else the one nearest to the camp's center, as Mallory's client knows it. */
		UObject* FindNearest(const FObjectPropertyBase& reference, const FNetMachine* owner)
		{
			UObject* found = nullptr;
			double least = std::numeric_limits<double>::max();
			const UNetConnection* const connection = owner ? Bench.GetConnection(*owner) : nullptr;
			ForEachObjectWithOuter(Bench.Server,
				[&](UObject* object)
				{
					const AActor* const actor =
						object->IsA<AActor>() ? static_cast<AActor*>(object) : object->GetTypedOuter<AActor>();
					// If any actor is allowed, only a building or a player's actor is a useful argument.
					const bool isWorthIt = reference.PropertyClass != AActor::StaticClass() || object->IsA<AQPBuildable>() ||
										   (actor && actor->GetNetConnection());
					if (!actor || !reference.IsAllowed(object) || !isWorthIt)
					{
						return;
					}
					const bool isOwned = connection && actor->GetNetConnection() == connection;
					const double distance = isOwned ? -1. : actor->GetActorLocation().Size();
					if (distance < least && (distance < 0 || !actor->GetNetConnection()) && Bench.FindCopy(Mallory, object))
					{
						least = distance;
						found = object;
					}
				});
			Thing = least > 0 && found ? (found->IsA<AActor>() ? static_cast<AActor*>(found) : found->GetTypedOuter<AActor>())
									   : Thing;
			return found ? Bench.FindCopy(Mallory, found) : nullptr;
		}

		/** Server actor without an owner that the last call was about. */
		AActor* Thing = nullptr;
	};
}

TEST_F(ServerCalls_Camp, EXACT_AreAcceptedOnlyFromEntitledPlayers)
{
	GetBody(Mallory)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildLowPole")));
	Bench.Step(16);
	Place(FVector(30000, 40000, 100));
	EXPECT_EQ(FindChanges(Mallory, nullptr, FromAnywhere), TEXT("")) << "from 500 m away";

	// Far from the camp, because everybody may change the buildings there.
	OnServer(Ann)->SetActorLocation(OnServer(Mallory)->GetActorLocation() + FVector(150, 0, 0));
	Bench.Step(16);
	EXPECT_EQ(FindChanges(Ann, &Ann), TEXT("")) << "in the name of another player";
	EXPECT_EQ(FindChanges(Mallory, &Ann, FromAnywhere), TEXT("")) << "on things of another player";

	GetController(Mallory)->Suicide();
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer(Mallory) || !OnServer(Mallory)->IsAliveAndWell(); }));
	EXPECT_EQ(FindChanges(Mallory, &Mallory, ByTheDead), TEXT("")) << "by somebody dead";
}

TEST_F(ServerCalls_Camp, AreAcceptedDespiteLagAndPacketLoss)
{
	FindOnServer(TEXT("Mallory"))->SetIsServerAdmin(true);
	Bench.Network.SetConditions({.Delay = 0.1f, .Loss = 0.05f});
	const FLogCapture log;
	int32 count = 0;
	ForEachCall(Mallory,
		[&](UObject* target, UFunction* function)
		{
			Send(target, function, &Mallory, true);
			Bench.Step();
			++count;
		});
	Bench.Step(48);
	EXPECT_GT(count, 100);
	EXPECT_EQ(CountRefused(), 0);
	for (const FLogLine& line : log.GetLines())
	{
		EXPECT_FALSE(line.Text.StartsWith(TEXT("Refused"))) << TCHAR_TO_UTF8(*line.Text);
	}
}

TEST_F(ServerCalls_Camp, AreRefusedIfInvalidOrTooFrequent)
{
	const AQPGameState* const game = AQPGameState::Find(Bench.Server);
	const auto addsColor = [&](const FFormatArgumentValue& name, float red)
	{
		const int32 before = game->GetPlayerColorPresets().Num();
		GetController(Ann)->Server_AddPlayerColorPreset(name, FLinearColor(red, 0, 0));
		Bench.Settle(3);
		return game->GetPlayerColorPresets().Num() > before;
	};
	EXPECT_TRUE(addsColor(TEXT("Brick"), 0.5f));
	EXPECT_FALSE(addsColor(TEXT("Brick"), std::numeric_limits<float>::quiet_NaN()));
	EXPECT_FALSE(addsColor(TEXT("Brick"), std::numeric_limits<float>::infinity()));
	const FString longText = FString(TEXT("x")).RightPad(100000);
	EXPECT_FALSE(addsColor(longText, 0.5f));
	EXPECT_FALSE(addsColor(FText::FromLiteral(TEXT(""), *longText, TEXT("Brick")), 0.5f)) << "The key is stored with the name";
	EXPECT_FALSE(addsColor(FText::Format(INVTEXT("Brick"), longText), 0.5f)) << "So are the arguments";
	GetController(Ann)->AddPlayerColorPreset(FText::Format(INVTEXT("Brick {0}"), 2), FLinearColor::Red);
	Bench.Settle(3);
	EXPECT_EQ(game->GetPlayerColorPresets().Last().PresetName.ToString(), TEXT("Brick 2")) << "Only the words are sent";
	for (int32 count = 0; count < 200; ++count)
	{
		GetController(Ann)->Server_AddPlayerColorPreset(FText::FromString(TEXT("Brick")), FLinearColor::Red);
	}
	Bench.Settle(3);
	EXPECT_LT(game->GetPlayerColorPresets().Num(), 150) << "So many come from no hand";
	Bench.Step(64);
	EXPECT_TRUE(addsColor(TEXT("Brick"), 0.5f)) << "But the player may go on";
}
