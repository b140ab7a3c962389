#include "AlteredClient.h"
#include "AttackedServer.h"
#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "DrawnFactory.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPBoomBoxRemoteCallObject.h"
#include "Machines/QPBuildableFactory.h"
#include "Mangle.h"
#include "Misc/FileHelper.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipeManager.h"
#include "Requests/SampleDecorRequests.h"
#include "Requests/SamplePortalRequests.h"
#include "Requests/SampleRequests.h"
#include "SampleContent.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

namespace
{
	template <typename T>
	T* Pick(FRandomStream& random, const TArray<T*>& values)
	{
		return values.IsEmpty() ? nullptr : values[random.RandHelper(values.Num())];
	}

	template <typename T>
	T* PickActor(FRandomStream& random, UWorld* world)
	{
		TArray<T*> actors;
		for (T* const actor : TActorRange<T>(world))
		{
			actors.Add(actor);
		}
		return Pick(random, actors);
	}

	void DamageBytes(FRandomStream& random, TArray<uint8>& bytes)
	{
		for (int32 numChanges = 1 + random.RandHelper(3); numChanges > 0 && !bytes.IsEmpty(); --numChanges)
		{
			const int32 index = random.RandHelper(bytes.Num());
			const int32 choice = random.RandHelper(10);
			if (choice == 0)
			{
				bytes.SetNum(index);
			}
			else if (choice < 4)
			{
				// An extreme number, such as the length of an array
				static const uint32 numbers[] = {0, 1, 0x7FFFFFFF, 0xFFFFFFFF, 0x7F800000, 1 << 16};
				const uint32 number = numbers[random.RandHelper(int32(std::size(numbers)))];
				FMemory::Memcpy(bytes.GetData() + index, &number, FMath::Min<int32>(sizeof(number), bytes.Num() - index));
			}
			else
			{
				bytes[index] = uint8(random.RandHelper(256));
			}
		}
	}

	/** Mallory's altered client, which uses blueprints, paint, the dismantle mode and decor. Some of its calls are damaged. */
	class FBlueprintVandal
	{
	public:
		FBlueprintVandal(FNetMachine& machine, int32 seed)
			: Machine(machine), Random(seed + GetMangleSeed()), Client(machine, seed)
		{
			Client.DamageCalls();
		}

		/** Has to be called once per frame. */
		void Tick()
		{
			// Not in each frame, because the client has to look at all objects first.
			constexpr int32 FramesPerRepeat = 4;
			constexpr int32 CallsPerRepeat = 20;
			Body = Cast<AQPCharacterPlayer>(Machine.GetController()->GetPawn());
			Player = Cast<AQPPlayerController>(Machine.GetController());
			Blueprints = AQPBlueprintSubsystem::Get(Machine);
			if (Body && Player && Blueprints && Body->GetBuildGun())
			{
				Machine.Do([this] { Act(); });
			}
			if (++NumFrames % FramesPerRepeat == 0)
			{
				Client.Repeat(CallsPerRepeat);
			}
		}

	private:
		void Act()
		{
			static void (FBlueprintVandal::*const actions[])() = {&FBlueprintVandal::UseRoom, &FBlueprintVandal::ChangeMenu,
				&FBlueprintVandal::HoldBuildGun, &FBlueprintVandal::Dismantle, &FBlueprintVandal::MixColors,
				&FBlueprintVandal::ChangeSign, &FBlueprintVandal::ChangeLights, &FBlueprintVandal::UsePortalOrMusicBox,
				&FBlueprintVandal::PickPlant};
			Random.RandHelper(4) == 0 ? Click() : (this->*actions[Random.RandHelper(int32(std::size(actions)))])();
		}

		template <typename T>
		T* Find()
		{
			return PickActor<T>(Random, Machine);
		}
		AQPBuildable* FindNearest() const
		{
			AQPBuildable* nearest = nullptr;
			double shortest = 1000.;
			for (AQPBuildable* const building : TActorRange<AQPBuildable>(Machine.GetWorld()))
			{
				const double distance = FVector::Dist(building->GetActorLocation(), Body->GetActorLocation());
				nearest = distance < shortest ? building : nearest;
				shortest = FMath::Min(shortest, distance);
			}
			return nearest;
		}
		UQPBlueprintDescriptor* FindBlueprint()
		{
			TArray<UQPBlueprintDescriptor*> all;
			AQPBlueprintSubsystem::GetBlueprintDescriptors(all, Machine.GetWorld());
			return Pick(Random, all);
		}
		FLinearColor MakeColor() { return FLinearColor(Random.FRand(), Random.FRand(), Random.FRand()); }
		/** Calls a protected function. `arguments` is a struct with its parameters. */
		template <typename ArgumentsType>
		static void Call(UObject& object, const TCHAR* function, ArgumentsType& arguments)
		{
			object.ProcessEvent(object.FindFunctionChecked(function), &arguments);
		}

		void UseRoom()
		{
			AQPBuildableBlueprintDesigner* const room = Find<AQPBuildableBlueprintDesigner>();
			UQPBlueprintDescriptor* const blueprint = FindBlueprint();
			if (!room)
			{
				return;
			}
			Open(room);
			const int32 choice = Random.RandHelper(40);
			if (choice < 20)
			{
				FBlueprintRecord record = room->GetCurrentBlueprintRecord();
				record.BlueprintName = FString::Printf(TEXT("Drawn %d"), Random.RandHelper(20));
				record.Color = MakeColor();
				TArray<UQPBlueprintCategory*> categories;
				Blueprints->GetAllBlueprintCategories(categories);
				record.Category = Pick(Random, categories);
				room->SaveBlueprint(record, Player);
			}
			else if (choice < 38)
			{
				room->LoadBlueprintIntoDesigner(blueprint, Player);
			}
			else if (choice == 38)
			{
				room->DismantleCurrentBuildables(Player);
			}
			else
			{
				Blueprints->DeleteBlueprintDescriptor(blueprint);
			}
		}

		void ChangeMenu()
		{
			UQPBlueprintDescriptor* const blueprint = FindBlueprint();
			if (!blueprint)
			{
				return;
			}
			const int32 choice = Random.RandHelper(3);
			if (choice == 0)
			{
				FBlueprintRecord record = blueprint->GetDescriptorAsRecord();
				record.BlueprintDescription = FString(TEXT("Fine")).RightPad(Random.RandHelper(200));
				record.IconID.IconID = Random.RandHelper(20);
				blueprint->UpdateData(record);
			}
			else if (choice == 1)
			{
				TArray<UQPBlueprintCategory*> categories;
				Blueprints->GetAllBlueprintCategories(categories);
				categories.SetNum(FMath::Min(categories.Num(), 5));
				const FText name = FText::FromString(FString::FromInt(Random.RandHelper(10)));
				UQPBlueprintCategory* const category = Blueprints->CreateBlueprintCategory(name, Random.RandHelper(9), 0.f);
				category->AddSubCategory(Blueprints->CreateBlueprintSubCategory(name, 0.f));
				category->GetSubCategories()[0]->AddBlueprintDescriptor(blueprint);
				categories.Add(category);
				Blueprints->SetBlueprintCategories(categories);
			}
			else
			{
				Player->GetRemoteCallObjectOfClass<UQPBlueprintRemoteCallObject>()->Server_RequestFileData(
					blueprint->GetBlueprintNameAsString(), Random.RandHelper(2000));
			}
		}

		void HoldBuildGun()
		{
			const int32 choice = Random.RandHelper(4);
			UQPBlueprintDescriptor* const blueprint = FindBlueprint();
			if (choice < 2 && blueprint)
			{
				Body->HotKeyBlueprint(blueprint->GetBlueprintNameAsString());
			}
			else if (choice == 2)
			{
				Body->HotKeyDismantle();
			}
			else
			{
				TArray<TSubclassOf<UQPCustomizationRecipe>> recipes;
				AQPRecipeManager::Get(Machine)->GetAllAvailableCustomizationRecipes(recipes);
				if (!recipes.IsEmpty())
				{
					Body->HotKeyPaint(recipes[Random.RandHelper(recipes.Num())]);
				}
			}
		}

		void Click()
		{
			const AQPBuildable* const target = Random.RandHelper(2) ? FindNearest() : nullptr;
			Player->SetControlRotation(target ? (target->GetActorLocation() - Body->GetPawnViewLocation()).Rotation()
											  : FRotator(Random.FRandRange(-60., 0.), Random.FRandRange(0., 360.), 0));
			AQPBuildGun& gun = *Body->GetBuildGun();
			// Applies the new aim without waiting for the next frame.
			gun.Tick(1.f / FNetBench::Second);
			if (UQPBuildGunState* const state = gun.GetCurrentState())
			{
				state->PrimaryFire();
				state->PrimaryFireRelease();
			}
			if (UQPBuildGunStatePaint* const state = Cast<UQPBuildGunStatePaint>(gun.GetCurrentState()))
			{
				struct
				{
					uint8 Mode = uint8(EPaintMode::EPM_Single);
					FFactoryCustomizationData Data;
					AActor* Hit;
				} request{.Hit = gun.GetHitResult().GetActor()};
				Call(*state, TEXT("Server_ExecutePaint"), request);
				state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_ExecutePrimaryFire")), nullptr);
			}
		}

		void Dismantle()
		{
			UQPBuildGunState* const state = Body->GetBuildGun()->GetBuildGunStateFor(EBuildGunState::BGS_DISMANTLE);
			if (!state)
			{
				return;
			}
			struct
			{
				TArray<AActor*> Actors;
				TArray<FDismantleLightweightBundle> Bundles;
			} request;
			TArray<AActor*>& chosen = request.Actors;
			for (int32 count = Random.RandHelper(4); count > 0; --count)
			{
				chosen.AddUnique(Find<AQPBuildable>());
			}
			chosen.AddUnique(Find<AQPBlueprintProxy>());
			chosen.Remove(nullptr);
			const AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Machine);
			const TArray<TSubclassOf<AQPBuildable>> types = records->GetBuildableClasses();
			if (!types.IsEmpty())
			{
				FDismantleLightweightBundle& bundle = request.Bundles.AddDefaulted_GetRef();
				bundle.BuildableClass = types[Random.RandHelper(types.Num())];
				bundle.RemovalIndices.Add(Random.RandHelper(FMath::Max(records->GetRecords(bundle.BuildableClass).Num(), 1)));
			}
			if (Random.RandHelper(4) == 0)
			{
				Call(*state, TEXT("Server_DismantleActors"), request);
				return;
			}
			struct
			{
				TArray<AActor*> Actors;
				bool IsFree = false;
			} question{chosen};
			Call(*state, TEXT("Server_PeekAtDismantleRefund"), question);
		}

		void MixColors()
		{
			FFactoryCustomizationColorSlot colors;
			colors.PrimaryColor = MakeColor();
			const uint8 slot = Random.RandHelper(2) ? 255 : uint8(Random.RandHelper(30));
			Body->GetBuildGun()->SetCustomizationDataForSlot(slot, colors);
			Player->AddPlayerColorPreset(FText::FromString(FString::FromInt(Random.RandHelper(10))), MakeColor());
		}

		/** Opens the thing like a player who presses the use key. Only things in reach can be opened. */
		void Open(AActor* thing)
		{
			if (USampleRequests* const requests = USampleRequests::Get(Body))
			{
				requests->Server_Open(thing);
			}
		}

		void ChangeSign()
		{
			if (AQPBuildableWidgetSign* const sign = Find<AQPBuildableWidgetSign>())
			{
				FPrefabSignData data;
				sign->GetSignPrefabData(data);
				for (auto& [name, text] : data.TextElementData)
				{
					text = FString::FromInt(Random.RandHelper(1000));
				}
				data.BackgroundColor = MakeColor();
				sign->SetPrefabSignData(data);
			}
		}

		void ChangeLights()
		{
			USampleDecorRequests* const requests = USampleRequests::Get<USampleDecorRequests>(Body);
			AQPBuildableLightSource* const lamp = Find<AQPBuildableLightSource>();
			AQPBuildableLightsControlPanel* const panel = Find<AQPBuildableLightsControlPanel>();
			if (!requests || !lamp || !panel)
			{
				return;
			}
			Random.RandHelper(2) ? Open(panel) : Open(lamp);
			IQPFactoryClipboardInterface::Execute_PasteSettings(panel, IQPFactoryClipboardInterface::Execute_CopySettings(lamp));
			IQPFactoryClipboardInterface::Execute_PasteSettings(lamp, IQPFactoryClipboardInterface::Execute_CopySettings(panel));
			requests->Server_SetLightOn(Random.RandHelper(2) == 0);
			requests->Server_SetBrightness(Random.FRand());
			requests->Server_SetOnlyAtNight(Random.RandHelper(2) == 0);
			requests->Server_SetColorSlot(Random.RandHelper(4));
			requests->Server_MixColor(MakeColor());
		}

		void UsePortalOrMusicBox()
		{
			USamplePortalRequests* const portals = USampleRequests::Get<USamplePortalRequests>(Body);
			AQPBuildablePortalBase* const portal = Find<AQPBuildablePortalBase>();
			if (portals && portal)
			{
				Open(portal);
				portals->Server_Link(portal, Find<AQPBuildablePortalBase>());
				portals->Server_Name(portal, FString::FromInt(Random.RandHelper(10)));
			}
			auto* const songs = Player->GetRemoteCallObjectOfClass<UQPBoomBoxRemoteCallObject>();
			if (AQPBoomBoxPlayer* const box = songs ? Find<AQPBoomBoxPlayer>() : nullptr)
			{
				songs->Server_BeginPlaySequence(box);
				songs->Server_BeginNextSongSequence(box);
				songs->Server_SetVolumeNormalized(box, Random.FRand());
				songs->Server_PutBoomBoxDown(box, Body->GetActorTransform());
			}
		}

		void PickPlant()
		{
			const AQPFoliageRemovalSubsystem* const plants = AQPFoliageRemovalSubsystem::Get(Machine);
			AQPFoliagePickup* const pickup = Body->GetFoliagePickup();
			TArray<UHierarchicalInstancedStaticMeshComponent*> components;
			for (const AActor* const actor : TActorRange<AActor>(Machine.GetWorld()))
			{
				actor->ForEachComponent<UHierarchicalInstancedStaticMeshComponent>(
					false, [&](UHierarchicalInstancedStaticMeshComponent* component) { components.Add(component); });
			}
			const UHierarchicalInstancedStaticMeshComponent* const component = Pick(Random, components);
			if (!plants || !pickup || !component || component->GetInstanceCount() == 0 || !plants->GetFoliageType(component))
			{
				return;
			}
			struct
			{
				AQPCharacterPlayer* Picker;
				FFoliageInstanceStableId Plant;
				FVector Place = FVector::ZeroVector;
			} request{Body, plants->GetStableInstanceId(component, Random.RandHelper(component->GetInstanceCount()))};
			Call(*pickup, TEXT("Server_PickUpFoliage"), request);
		}

		FNetMachine& Machine;
		FRandomStream Random;
		FAlteredClient Client;
		AQPCharacterPlayer* Body = nullptr;
		AQPPlayerController* Player = nullptr;
		AQPBlueprintSubsystem* Blueprints = nullptr;
		int32 NumFrames = 0;
	};

	/** The server's side: a yard with one of each thing that Mallory uses, and the files of the blueprints. */
	class FBlueprintYard
	{
	public:
		explicit FBlueprintYard(FNetBench& bench) : Bench(bench)
		{
			ProtectCamp();
			BuildMissing();
		}

		/** Has to be called once per frame. */
		void Tick(const FNetMachine& mallory)
		{
			constexpr int32 FramesBetweenFiles = 64;
			constexpr int32 FramesAtThing = 64;
			++NumFrames;
			if (NumFrames % FramesBetweenFiles == 0)
			{
				DamageFile();
				RemoveBlueprints();
				BuildMissing();
				ProtectCamp();
			}
			const UNetConnection* const connection = Bench.GetConnection(mallory);
			APawn* const body = connection && connection->PlayerController ? connection->PlayerController->GetPawn() : nullptr;
			// Half of the time, the drafting room, because most is possible there.
			const AActor* const thing = Things[Random.RandHelper(2) ? 0 : Random.RandHelper(Things.Num())].Get();
			if (NumFrames % FramesAtThing == 0 && body && thing)
			{
				// Brings Mallory into reach of the thing.
				body->SetActorLocation(thing->GetActorLocation() + FVector(150, 0, 150));
			}
		}

	private:
		/** Keeps Mallory from dismantling machines on which the code of the simulated players relies. */
		void ProtectCamp() const
		{
			for (AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server))
			{
				const bool isOfBlueprint = building->GetBlueprintProxy() || building->GetBlueprintDesigner();
				if (!isOfBlueprint && !Things.Contains(building) && (NumFrames == 0 || building->IsA<AQPBuildableFactory>()))
				{
					// Parts can only be dismantled with their building, which is impossible for a part of itself.
					building->SetParentBuildableActor(building);
				}
			}
		}

		/** Builds all things at first, and later those that Mallory has dismantled. */
		void BuildMissing()
		{
			static const TCHAR* const names[] = {TEXT("Blueprints/Build_DraftingRoom"), TEXT("Lights/Build_LightPanel"),
				TEXT("Lights/Build_CeilingLamp"), TEXT("Lights/Build_Floodlight"), TEXT("Signs/Build_Label"),
				TEXT("Signs/Build_SmallSign"), TEXT("Signs/Build_PixelSign"), TEXT("Portals/Build_Portal"),
				TEXT("Portals/Build_FarPortal"), TEXT("Equipment/BP_MusicBoxPlayer")};
			Things.SetNum(int32(std::size(names)));
			for (int32 index = 0; index < Things.Num(); ++index)
			{
				if (IQPDismantleInterface::IsStillThere(Things[index].Get()))
				{
					continue;
				}
				UClass* const type = LoadSample<AActor>(names[index]);
				Things[index] = index == 0 ? BuildRoom(type)
										   : Bench.Server->SpawnActor<AActor>(type,
												 FDrawnFactory::Origin.GetLocation() + FVector(0, 2500 + 500 * index, 0),
												 FRotator::ZeroRotator);
			}
			for (const int32 lamp : {2, 3})
			{
				FindPort(*Things[1], TEXT("DownstreamConnection"))->AddHiddenConnection(FindPort(*Things[lamp], TEXT("Power")));
			}
		}

		AActor* BuildRoom(UClass* type) const
		{
			const FDrawnFactory drawing(Bench.Server, type);
			drawing.Save(TEXT("Drawn"));
			for (AQPBuildable* const building : drawing.Buildings)
			{
				drawing.Designer->OnBuildableConstructedInsideDesigner(building);
			}
			return drawing.Designer;
		}

		static UQPPowerConnectionComponent* FindPort(const AActor& thing, const TCHAR* name)
		{
			TArray<UQPPowerConnectionComponent*> ports;
			thing.GetComponents(ports);
			return *ports.FindByPredicate([name](const auto* port) { return port->GetName() == name; });
		}

		/** Damages one blueprint file of the server, which then reads the folder as if it had been restarted. */
		void DamageFile()
		{
			AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(Bench.Server);
			TArray<UQPBlueprintDescriptor*> all;
			AQPBlueprintSubsystem::GetBlueprintDescriptors(all, Bench.Server.GetWorld());
			const UQPBlueprintDescriptor* const chosen = Pick(Random, all);
			const FString path =
				blueprints.GetSessionBlueprintPath() / (chosen ? chosen->GetBlueprintNameAsString() : FString()) + TEXT(".qbp");
			TArray<uint8> bytes;
			FBlueprintSaveData data;
			if (!chosen || !FFileHelper::LoadFileToArray(bytes, *path))
			{
				return;
			}
			// Most files are damaged before they are compressed, because decompressing finds nearly all other errors.
			if (Random.RandHelper(4) == 0 || !AQPBlueprintSubsystem::ReadBlueprint(bytes, data))
			{
				DamageBytes(Random, bytes);
			}
			else
			{
				DamageBytes(Random, Random.RandHelper(3) == 0 ? data.TOCBlob : data.DataBlob);
				bytes = AQPBlueprintSubsystem::WriteBlueprint(data);
			}
			FFileHelper::SaveArrayToFile(bytes, *path);
			blueprints.RefreshBlueprintsAndDescriptors();
		}

		/** Dismantles placed blueprints if there are many. Otherwise, the world would grow during long attacks. */
		void RemoveBlueprints()
		{
			constexpr int32 MaxBlueprints = 10;
			TArray<AQPBlueprintProxy*> placed;
			for (AQPBlueprintProxy* const blueprint : TActorRange<AQPBlueprintProxy>(Bench.Server))
			{
				placed.Add(blueprint);
			}
			for (const AQPBlueprintProxy* const blueprint : placed.Num() > MaxBlueprints ? placed : TArray<AQPBlueprintProxy*>())
			{
				const TArray<FBuildableClassLightweightIndices> records = blueprint->GetLightweightClassAndIndices();
				TArray<AQPBuildable*> buildings;
				blueprint->CollectBuildables(buildings);
				for (AQPBuildable* const building : buildings)
				{
					IQPDismantleInterface::Execute_Dismantle(building);
				}
				for (const FBuildableClassLightweightIndices& each : records)
				{
					for (const int32 index : each.Indices)
					{
						AQPLightweightBuildableSubsystem::Get(Bench.Server)->RemoveByInstanceIndex(each.BuildableClass, index);
					}
				}
			}
		}

		FNetBench& Bench;
		TArray<TWeakObjectPtr<AActor>> Things;
		FRandomStream Random{GetMangleSeed()};
		int32 NumFrames = 0;
	};
}

TEST_F(Attacks, WithDamagedBlueprints)
{
	FBlueprintYard yard(Bench);
	int32 seed = 0;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			const TSharedRef<FBlueprintVandal> mallory = MakeShared<FBlueprintVandal>(machine, ++seed);
			return [mallory, &machine, &yard]
			{
				yard.Tick(machine);
				mallory->Tick();
			};
		});
}
