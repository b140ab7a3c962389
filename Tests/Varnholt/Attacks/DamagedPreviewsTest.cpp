#include "AttackedServer.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Holograms/QPHologram.h"
#include "Mangle.h"
#include "Net/NetInterference.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "UObject/CoreNet.h"
#include "UObject/Property.h"

#include <limits>

namespace
{
	/** Arguments of Server_ConstructHologram. */
	struct FRequest
	{
		FNetConstructionID Id;
		FConstructHologramMessage Message;
	};

	/**
	 * An altered client that builds with all recipes. It places each preview like an honest player. When the unaltered part of the program
	 * asks the server to build it, this client sends several damaged requests first: it changes the preview, or bits of the message.
	 */
	class FDamagedPreviews
	{
	public:
		FDamagedPreviews(FNetMachine& machine, int32 seed) : Machine(machine), Random(seed + GetMangleSeed())
		{
			UNetDriver& driver = *Machine->GetNetDriver();
			if (!driver.Interference)
			{
				driver.Interference = MakeUnique<FNetInterference>();
			}
			driver.Interference->ChangeCall = [this](UObject& target, UFunction& function, void* arguments) -> void*
			{
				const UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(&target);
				if (state && state->GetHologram() && !IsSending && function.GetFName() == TEXT("Server_ConstructHologram"))
				{
					const FRequest honest = *static_cast<FRequest*>(arguments);
					AddDamaged(*state);
					Waiting.Add(honest);
					Swap(Waiting[0], Sent);
					Waiting.RemoveAt(0);
					return &Sent;
				}
				return arguments;
			};
		}
		~FDamagedPreviews()
		{
			UNetDriver* const driver = Machine.GetWorld() ? Machine->GetNetDriver() : nullptr;
			if (driver && driver->Interference)
			{
				driver->Interference->ChangeCall = nullptr;
			}
		}

		/** Tries to build something. Has to be called once per frame. */
		void Tick()
		{
			constexpr int32 ClicksPerFrame = 4;
			AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(Machine.GetController()->GetPawn());
			AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
			UQPBuildGunStateBuild* const state = gun ? Cast<UQPBuildGunStateBuild>(gun->GetCurrentState()) : nullptr;
			if (!gun || !body->IsAliveAndWell())
			{
				return;
			}
			if (state && !Waiting.IsEmpty())
			{
				const TGuardValue<bool> sending(IsSending, true);
				Sent = Waiting[0];
				Waiting.RemoveAt(0);
				state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_ConstructHologram")), &Sent);
				return;
			}
			if (!state || Random.RandHelper(4) == 0)
			{
				const TSubclassOf<UQPRecipe> recipe = PickRecipe();
				if (recipe && !gun->CompareActiveRecipeTo(recipe))
				{
					Machine.Do([&] { body->HotKeyRecipe(recipe); });
				}
				return;
			}
			for (int32 click = 0; click < ClicksPerFrame && Waiting.IsEmpty(); ++click)
			{
				Aim(*body);
				Machine.Do([&] { Click(*gun); });
			}
			if (Waiting.IsEmpty() && state->GetHologram())
			{
				// Most of the server's code runs before it finds that a preview cannot be built there.
				AddDamaged(*state);
			}
		}

	private:
		template <typename T>
		const T& Pick(const TArray<T>& values)
		{
			return values[Random.RandHelper(values.Num())];
		}

		static void Click(AQPBuildGun& gun)
		{
			// Moves the preview to the new aim without waiting for the next frame.
			gun.Tick(1.f / FNetBench::Second);
			if (UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(gun.GetCurrentState()))
			{
				state->PrimaryFire();
				state->PrimaryFireRelease();
			}
		}

		/** Aims at a place on the ground, or at a building, because many previews have to snap to one. */
		void Aim(const AQPCharacterPlayer& body)
		{
			constexpr double Reach = 1500.;
			FVector place =
				body.GetActorLocation() + FVector(Random.FRandRange(-Reach, Reach), Random.FRandRange(-Reach, Reach), -90);
			if (Random.RandHelper(3) == 0)
			{
				TArray<FVector> places;
				for (const AQPBuildable* const building : TActorRange<AQPBuildable>(Machine.GetWorld()))
				{
					if (FVector::Dist(building->GetActorLocation(), body.GetActorLocation()) < Reach)
					{
						places.Add(building->GetActorLocation() + FVector(0, 0, Random.FRandRange(0., 300.)));
					}
				}
				place = places.IsEmpty() ? place : Pick(places);
			}
			Machine.GetController()->SetControlRotation((place - body.GetPawnViewLocation()).Rotation());
		}

		/** Adds damaged requests to build the current preview. */
		void AddDamaged(const UQPBuildGunStateBuild& state)
		{
			constexpr int32 Count = 4;
			AQPHologram& root = *state.GetHologram();
			for (int32 index = 0; index < Count; ++index)
			{
				TArray<TFunction<void()>> repairs;
				root.PreConstructMessageSerialization();
				for (int32 numChanges = 1 + Random.RandHelper(3); numChanges > 0; --numChanges)
				{
					TArray<AQPHologram*> previews{&root};
					for (int32 next = 0; next < previews.Num(); ++next)
					{
						previews.Append(previews[next]->GetHologramChildren().FilterByPredicate(
							[](const AQPHologram* child) { return IsValid(child); }));
					}
					Damage(*Pick(previews), repairs);
				}
				const FRequest request = Write(state, root);
				for (; !repairs.IsEmpty(); repairs.Pop())
				{
					repairs.Last()();
				}
				// The server disconnects the client if it cannot read the message, and joining again takes as long as many other attacks.
				constexpr int32 NumReadable = 500;
				if (Random.RandHelper(NumReadable) == 0)
				{
					Waiting.Add(request);
					DamageBits(Waiting.Last().Message);
				}
				else if (IsReadable(state, request.Message))
				{
					Waiting.Add(request);
				}
			}
		}

		/** Changes one thing in a preview, and adds a function that restores it. */
		void Damage(AQPHologram& preview, TArray<TFunction<void()>>& repairs)
		{
			TArray<UQPFactoryConnectionComponent*> connections;
			preview.GetComponents(connections);
			const int32 choice = Random.RandHelper(12);
			if (choice == 0 && !connections.IsEmpty())
			{
				UQPFactoryConnectionComponent* const connection = Pick(connections);
				repairs.Add([connection, old = connection->GetDirection()] { connection->SetDirection(old); });
				connection->SetDirection(EFactoryConnectionDirection(Random.RandHelper(4)));
			}
			else if (choice == 1 && preview.GetParentHologram())
			{
				repairs.Add([&preview, old = preview.IsDisabled()] { preview.SetDisabled(old); });
				preview.SetDisabled(!preview.IsDisabled());
			}
			else if (choice == 2 && preview.GetParentHologram())
			{
				repairs.Add([&preview, old = preview.GetRecipe()] { preview.SetRecipe(old); });
				preview.SetRecipe(PickRecipe());
			}
			else if (choice == 3)
			{
				AQPHologram* const child = AQPHologram::SpawnChildHologramFromRecipe(&preview,
					FName(TEXT("Altered"), ++NumChildren), Random.RandHelper(2) ? PickRecipe() : preview.GetRecipe(),
					preview.GetOwner(), preview.GetActorLocation());
				if (child)
				{
					child->PreConstructMessageSerialization();
					// Disabled parts are not written into the next messages. The preview destroys them with itself.
					repairs.Add([child] { child->SetDisabled(true); });
				}
			}
			else
			{
				DamageMember(preview, repairs);
			}
		}

		TSubclassOf<UQPRecipe> PickRecipe()
		{
			TArray<TSubclassOf<UQPRecipe>> recipes;
			AQPRecipeManager::Get(Machine)->GetAvailableRecipesForProducer(AQPBuildGun::StaticClass(), recipes);
			recipes.RemoveAll(&UQPBuildGunStateBuild::IsBlueprintRecipe);
			// The recipes arrive some frames after the player.
			return recipes.IsEmpty() ? nullptr : Pick(recipes);
		}

		void DamageMember(AQPHologram& preview, TArray<TFunction<void()>>& repairs)
		{
			TArray<const FProperty*> members;
			for (const FProperty* const member : TFieldIterator<FProperty>(preview.GetClass()))
			{
				// Each class adds its own members first. Those of the base class are the same for all previews.
				const int32 count = member->GetOwnerClass() == AQPHologram::StaticClass() ? 1 : 4;
				for (int32 index = 0; index < count && member->HasAnyPropertyFlags(CPF_CustomSerialization); ++index)
				{
					members.Add(member);
				}
			}
			const FProperty& member = *Pick(members);
			void* const value = member.ContainerPtrToValuePtr<void>(&preview, Random.RandHelper(member.ArrayDim));
			const TSharedRef<TArray<uint8>> old = MakeShared<TArray<uint8>>();
			old->SetNumZeroed(member.ElementSize);
			member.InitializeValue(old->GetData());
			member.CopySingleValue(old->GetData(), value);
			repairs.Add(
				[&member, value, old]
				{
					member.CopySingleValue(value, old->GetData());
					member.DestroyValue(old->GetData());
				});
			Damage(preview, member, value);
		}

		void Damage(AQPHologram& preview, const FProperty& property, void* value)
		{
			if (const FStructProperty* const type = CastField<FStructProperty>(&property))
			{
				TArray<const FProperty*> members;
				for (const FProperty* const member : TFieldIterator<FProperty>(type->Struct))
				{
					members.Add(member);
				}
				if (!members.IsEmpty())
				{
					const FProperty& member = *Pick(members);
					Damage(preview, member, member.ContainerPtrToValuePtr<void>(value));
				}
			}
			else if (const FArrayProperty* const list = CastField<FArrayProperty>(&property))
			{
				FScriptArrayHelper elements(list, value);
				const int32 count = elements.Num();
				if (count == 0 || Random.RandHelper(4) == 0)
				{
					elements.Resize(Random.RandHelper(2 * count + 2));
				}
				else
				{
					Damage(preview, *list->Inner, elements.GetRawPtr(Random.RandHelper(count)));
				}
			}
			else if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
			{
				DamageNumber(*number, value);
			}
			else if (const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&property))
			{
				const auto isAllowed = [reference](const UObject* object) { return reference->IsAllowed(object); };
				UObject* const neighbor = FindNeighbor(preview, isAllowed);
				reference->SetObjectPropertyValue(value, neighbor);
				PlaceAt(preview, neighbor);
			}
			else if (const FInterfaceProperty* const interface = CastField<FInterfaceProperty>(&property))
			{
				const auto isAllowed = [interface](const UObject* object)
				{ return object->GetClass()->ImplementsInterface(interface->InterfaceClass); };
				UObject* const neighbor = FindNeighbor(preview, isAllowed);
				interface->SetObjectPropertyValue(value, neighbor);
				PlaceAt(preview, neighbor);
			}
			else if (const FBoolProperty* const flag = CastField<FBoolProperty>(&property))
			{
				flag->SetPropertyValue(value, !flag->GetPropertyValue(value));
			}
		}

		/** Often moves the preview to the object. Most previews must be exactly where the object is that they refer to. */
		void PlaceAt(AQPHologram& preview, const UObject* object)
		{
			const USceneComponent* const component = Cast<USceneComponent>(object);
			const AActor* const actor = Cast<AActor>(object);
			if ((component || actor) && Random.RandHelper(2) == 0)
			{
				// PreConstructMessageSerialization restores the member.
				*AQPHologram::StaticClass()
					 ->FindPropertyByName(TEXT("mConstructionPosition"))
					 ->ContainerPtrToValuePtr<FVector>(&preview) =
					component ? component->GetComponentLocation() : actor->GetActorLocation();
			}
		}

		void DamageNumber(const FNumericProperty& number, void* value)
		{
			// Impossible values are rare, because the server disconnects the client.
			const bool isPossible = Random.RandHelper(50) != 0;
			if (number.IsInteger())
			{
				const int64 old = number.GetSignedIntPropertyValue(value);
				const TArray<int64> values{0, old + 1, old - 1, -old};
				const TArray<int64> impossible{-2, 255, TNumericLimits<int32>::Min(), TNumericLimits<int32>::Max()};
				number.SetIntPropertyValue(value, Pick(isPossible ? values : impossible));
			}
			else
			{
				const double old = number.GetFloatingPointPropertyValue(value);
				const TArray<double> values{0., 1., -1., old + 1., old + 90., old - 400., -old, old * 0.5, old * 3., old * 20.};
				const TArray<double> impossible{1e8, 1e300, std::numeric_limits<double>::quiet_NaN()};
				number.SetFloatingPointPropertyValue(value, Pick(isPossible ? values : impossible));
			}
		}

		/** Returns an object near the preview, or null. Most distant ones fail the first check of the server. */
		UObject* FindNeighbor(const AQPHologram& preview, TFunctionRef<bool(const UObject*)> isAllowed)
		{
			constexpr double Reach = 2000.;
			TArray<UObject*> found{nullptr};
			for (AActor* const actor : TActorRange<AActor>(Machine.GetWorld()))
			{
				if (FVector::Dist(actor->GetActorLocation(), preview.GetActorLocation()) > Reach)
				{
					continue;
				}
				if (!actor->IsA<AQPHologram>() && isAllowed(actor))
				{
					found.Add(actor);
				}
				actor->ForEachComponent<UActorComponent>(false,
					[&](UActorComponent* component)
					{
						if (isAllowed(component))
						{
							found.Add(component);
						}
					});
			}
			return Pick(found);
		}

		static FRequest Write(const UQPBuildGunStateBuild& state, AQPHologram& preview)
		{
			FRequest request;
			FNetBitWriter bits(state.GetBuildGun()->GetPlayersPackageMap(), 1024);
			FQPPendingConstructionHologramArchive archive(bits, &preview);
			preview.SerializeConstructMessage(archive, request.Id);
			request.Message.Recipe = preview.GetRecipe();
			request.Message.NumBits = bits.GetNumBits();
			request.Message.SerializedHologramData.Append(bits.GetData(), int32(bits.GetNumBytes()));
			return request;
		}

		/** Reads the message into another preview, as the server does. */
		static bool IsReadable(const UQPBuildGunStateBuild& state, const FConstructHologramMessage& message)
		{
			AQPBuildGun* const gun = state.GetBuildGun();
			AQPHologram* const preview =
				AQPHologram::SpawnHologramFromRecipe(message.Recipe, gun, gun->GetActorLocation(), gun->GetInstigator());
			if (!preview)
			{
				return false;
			}
			FNetBitReader bits(gun->GetPlayersPackageMap(), message.SerializedHologramData.GetData(), message.NumBits);
			FQPPendingConstructionHologramArchive archive(bits, preview);
			preview->SerializeConstructMessage(archive, FNetConstructionID());
			preview->Destroy();
			return !bits.IsError() && !archive.IsError();
		}

		void DamageBits(FConstructHologramMessage& message)
		{
			TArray<uint8>& bytes = message.SerializedHologramData;
			const int32 choice = Random.RandHelper(4);
			if (choice == 0)
			{
				message.Recipe = PickRecipe();
			}
			else if (choice == 1)
			{
				message.NumBits = Random.RandHelper(int32(message.NumBits));
			}
			else if (!bytes.IsEmpty())
			{
				bytes[Random.RandHelper(bytes.Num())] ^= uint8(1 << Random.RandHelper(8));
			}
		}

		FNetMachine& Machine;
		FRandomStream Random;
		/** Requests for the next frames. */
		TArray<FRequest> Waiting;
		/** The request that is being sent. */
		FRequest Sent;
		bool IsSending = false;
		int32 NumChildren = 0;
	};
}

/** Open ground far from everything that Ann uses. */
static const FVector Yard(30000, 0, 0);

/** Dismantles the oldest buildings in the yard. Otherwise, there would soon be no room for previews. */
static void TidyUp(UWorld* world)
{
	constexpr double Reach = 8000.;
	constexpr int32 MaxBuildings = 80;
	TArray<AQPBuildable*> buildings;
	for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
	{
		if (!building->GetIsDismantled() && FVector::Dist(building->GetActorLocation(), Yard) < Reach)
		{
			buildings.Add(building);
		}
	}
	for (int32 index = 0; index < buildings.Num() - MaxBuildings; ++index)
	{
		if (!buildings[index]->GetIsDismantled())
		{
			IQPDismantleInterface::Execute_Dismantle(buildings[index]);
		}
	}
}

/** Places one line of each kind, unless it is still there. Many previews can only be built on or into a line. */
static void PlaceLines(UWorld* world, TMap<FString, TWeakObjectPtr<AQPBuildable>>& lines)
{
	const FVector way(2000, 0, 0);
	FTransform place(Yard + FVector(-1000, -1000, 150));
	for (const TCHAR* const name : {TEXT("Pipes/Recipe_BuildPipe"), TEXT("Pipes/Recipe_BuildTube"),
			 TEXT("Conveyors/Recipe_BuildSlowBelt"), TEXT("Railways/Recipe_BuildTrack")})
	{
		TWeakObjectPtr<AQPBuildable>& line = lines.FindOrAdd(name);
		place.AddToTranslation(FVector(0, 700, 0));
		if (!IQPDismantleInterface::IsStillThere(line.Get()))
		{
			const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(name);
			line = world->SpawnActorDeferred<AQPBuildable>(AQPBuildable::GetBuildableClassFromRecipe(recipe), place);
			line->SetBuiltWithRecipe(recipe);
			*Cast<IQPSplineBuildableInterface>(line.Get())->GetMutableSplinePointData() = {
				{FVector::ZeroVector, way, way}, {way, way, way}};
			line->FinishSpawning(place);
		}
	}
}

TEST_F(Attacks, WithDamagedPreviews)
{
	constexpr int32 FramesPerPlace = 2 * Second;
	for (const TSubclassOf<UQPRecipe>& recipe : AQPRecipeManager::Get(Bench.Server)->GetAllRecipes())
	{
		AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(recipe);
	}
	double offset = -1500.;
	for (const TCHAR* const node : {TEXT("Node_Iron"), TEXT("Node_IronPure"), TEXT("Node_Vent"), TEXT("Node_Well")})
	{
		Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("World"), node), Yard + FVector(offset += 600., 800, 0), FRotator::ZeroRotator);
	}
	TMap<FString, TWeakObjectPtr<AQPBuildable>> lines;
	bPlaysRounds = false;
	int32 seed = 0;
	int32 numFrames = 0;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			const TSharedRef<FDamagedPreviews> mallory = MakeShared<FDamagedPreviews>(machine, ++seed);
			return [&, mallory]
			{
				const AQPPlayerState* const player = FindOnServer(TEXT("Mallory"));
				APawn* const body = player ? player->GetPawn() : nullptr;
				if (body && numFrames++ % FramesPerPlace == 0)
				{
					body->SetActorLocation(Yard + FVector(0, numFrames / FramesPerPlace % 4 * 1000., 100));
					TidyUp(Bench.Server);
					PlaceLines(Bench.Server, lines);
				}
				mallory->Tick();
			};
		});
}
