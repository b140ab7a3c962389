#include "Async/ParallelFor.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/BoxComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Core/TestHooks.h"
#include "EngineUtils.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/PoolRoot.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformProcess.h"
#include "Items/QPItemDescriptor.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "SampleContent.h"
#include "TestBuildings.h"
#include "TestLamps.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

FPoolLightSettings ATestLamp::GetLightSettings_Implementation() const
{
	FPoolLightSettings settings;
	settings.mCastShadows.Values = {false, false, true};
	return settings;
}

ATestFloor::ATestFloor()
{
	UBoxComponent* const box = CreateDefaultSubobject<UBoxComponent>(TEXT("Floor"));
	box->SetBoxExtent(FVector(400, 400, 50));
	box->SetCollisionProfileName(TEXT("BlockAll"));
	box->SetupAttachment(RootComponent);
}

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
	/** A world with lamps and a player at the origin. The pool has three lights, two meshes and one instanced mesh. */
	class ComponentPool : public testing::Test
	{
	protected:
		ComponentPool()
		{
			TArray<FQPPoolType>& types = GetMutableDefault<UQPPoolSettings>()->PoolEntry;
			types.Empty();
			types.SetNum(3);
			types[0].Type = EPoolType::EPT_Light;
			types[0].mProxyComponent = UTestLightProxy::StaticClass();
			types[0].Count = 3;
			types[0].mCVarCountScalabilityString = TEXT("pool.light.count");
			types[0].mCvarQualityScalabilityString = TEXT("pool.light.shadowquality");
			types[0].bAdjustHeight = true;
			types[1].Type = EPoolType::EPT_StaticMesh;
			types[1].mProxyComponent = UTestMeshProxy::StaticClass();
			types[1].Count = 2;
			types[2].Type = EPoolType::EPT_InstanceMesh;
			types[2].mProxyComponent = UTestInstanceProxy::StaticClass();
			types[2].bVisual_Instanced = true;
			for (FQPPoolType& type : types)
			{
				type.RelevanceDistance = 10000.f;
			}
			SetVariable(TEXT("pool.light.count"), 3);
			Start();
			Decoration = FContentClassBuilder(TEXT("/Game/Test/Deco_Lamp"), AQPDecorationTemplate::StaticClass())
							 .Component<UTestLightProxy>(TEXT("Light"),
								 [](auto& proxy) {
									 proxy.SetRelativeRotation({-90, 0, 0});
								 })
							 .Component<UTestMeshProxy>(TEXT("Shaft"), [](auto&) {})
							 .Component<UTestInstanceProxy>(TEXT("Glow"),
								 [](auto& proxy) {
									 proxy.SetRelativeLocation({0, 0, 7});
								 })
							 .Load();
		}
		~ComponentPool() override
		{
			Player.Reset();
			World.Reset();
			UnloadContent(TEXT("/Game/Test/Deco_Lamp"));
			GetMutableDefault<UQPPoolSettings>()->ReloadConfig();
			TestHooks::ResetAll();
		}

		void Start(UClass* gameMode = AFactoryGameMode::StaticClass())
		{
			FTestWorld::FOptions options;
			options.GameMode = gameMode;
			World = MakeUnique<FTestWorld>(options);
			Player = MakeUnique<FTestPlayer>(*World);
			(*Player)->SetViewTarget(World->Spawn<AActor>());
		}

		static void SetVariable(const TCHAR* name, int32 value)
		{
			IConsoleManager::Get().FindConsoleVariable(name)->Set(value, ECVF_SetByConsole);
		}

		ATestLamp* Build(double x, bool isOn = true) const
		{
			ATestLamp* const lamp = World->SpawnDeferred<ATestLamp>(FTransform(FVector(x, 0, 0)));
			lamp->SetDecoration(Decoration);
			lamp->IsOn = isOn;
			lamp->FinishSpawning(FTransform::Identity, true);
			return lamp;
		}

		/** Runs frames until `look` returns the expected value. The background thread needs some time. */
		template <typename Function, typename Matcher>
		void ExpectSoon(const Function& look, const Matcher& expected) const
		{
			World->StepUntil(
				[&]
				{
					FPlatformProcess::Sleep(0.001f); // gives the other thread a free CPU core
					return testing::Matches(expected)(look());
				},
				1000.f);
			EXPECT_THAT(look(), expected);
		}

		template <typename T>
		TArray<T*> GetComponents() const
		{
			TArray<T*> components;
			for (TActorIterator<APoolRoot> root(*World); root; ++root)
			{
				for (UObject* const component : root->Components)
				{
					if (component->GetClass() == T::StaticClass())
					{
						components.Add(static_cast<T*>(component));
					}
				}
			}
			return components;
		}
		/** Returns the places of all visible components of a class. */
		template <typename T>
		std::vector<int32> GetShown() const
		{
			std::vector<int32> places;
			for (const T* const component : GetComponents<T>())
			{
				if (component->IsVisible())
				{
					places.push_back(int32(component->GetComponentLocation().X));
				}
			}
			std::sort(places.begin(), places.end());
			return places;
		}
		std::vector<int32> GetLights() const { return GetShown<USpotLightComponent>(); }
		std::vector<int32> GetMeshes() const { return GetShown<UStaticMeshComponent>(); }
		int32 CountInstances() const
		{
			const TArray<UInstancedStaticMeshComponent*> meshes = GetComponents<UInstancedStaticMeshComponent>();
			return meshes.IsEmpty() ? 0 : meshes[0]->GetInstanceCount();
		}

		TUniquePtr<FTestWorld> World;
		TUniquePtr<FTestPlayer> Player;
		UClass* Decoration;
	};
}

TEST_F(ComponentPool, ShowsOnlyTheNearestLightsAndMeshes)
{
	const auto lights = [this] { return GetLights(); };
	const auto meshes = [this] { return GetMeshes(); };
	const auto instances = [this] { return CountInstances(); };

	TMap<int32, ATestLamp*> lamps;
	for (const int32 place : {-5000, 4000, -3000, 2000, 1000, 11000})
	{
		lamps.Add(place, Build(place));
	}
	ATestLamp* const dark = Build(100, false);
	ExpectSoon(lights, ElementsAre(-3000, 1000, 2000));
	ExpectSoon(meshes, ElementsAre(1000, 2000));
	ExpectSoon(instances, 5);

	FQPBackgroundThread::UpdateItemStateViaHandle(dark->GetPoolHandles(), true);
	ExpectSoon(lights, ElementsAre(100, 1000, 2000));
	FQPBackgroundThread::UpdateItemStateViaHandle(lamps[1000]->GetPoolHandles(), false);
	ExpectSoon(lights, ElementsAre(-3000, 100, 2000));

	// Removes entries at the beginning, in the middle and at the end of the list. A hidden entry stays hidden when it moves up.
	lamps[-5000]->Destroy();
	lamps[2000]->Destroy();
	dark->Destroy();
	ExpectSoon(lights, ElementsAre(-3000, 4000));
	ExpectSoon(instances, 2);
	FQPBackgroundThread::UpdateItemStateViaHandle(lamps[1000]->GetPoolHandles(), true);
	ExpectSoon(lights, ElementsAre(-3000, 1000, 4000));

	(*Player)->GetViewTarget()->SetActorLocation(FVector(14000, 0, 0));
	ExpectSoon(lights, ElementsAre(4000, 11000));
	// These buildings are destroyed or hidden before the background thread has processed them.
	Build(13000)->Destroy();
	Build(12500)->SetBuildableHiddenInGame(true);
	Build(12000);
	ExpectSoon(lights, ElementsAre(4000, 11000, 12000));
}

TEST_F(ComponentPool, LightsUseTheSettingsOfTheirBuilding)
{
	World->Spawn<ATestFloor>(FVector(500, 0, -1100));
	ATestLamp* const lamp = Build(500);
	ExpectSoon([this] { return GetLights(); }, ElementsAre(500));
	const USpotLightComponent* const light = *GetComponents<USpotLightComponent>().FindByPredicate(
		[](const USpotLightComponent* candidate) { return candidate->IsVisible(); });
	EXPECT_EQ(light->Intensity, 20.f);
	EXPECT_EQ(light->GetLightColor(), FLinearColor::Green);
	EXPECT_EQ(light->InnerConeAngle, 45.f);
	// The top of the floor is 1050 cm below the lamp, and the trace has a width of 50 cm.
	EXPECT_NEAR(light->AttenuationRadius, 1500.f, 0.1f);
	EXPECT_FLOAT_EQ(light->MaxDistanceFadeRange, 0.95f * light->MaxDrawDistance);

	const auto castsShadows = [light] { return light->CastShadows == 1; };
	for (const int32 quality : {2, 0, 9})
	{
		SetVariable(TEXT("pool.light.shadowquality"), quality);
		ExpectSoon(castsShadows, quality > 0);
	}

	lamp->Intensity = -1.f;
	APoolRoot::SetFlag(lamp, int32(EPoolInstanceFlags::Dirty_ColorState));
	ExpectSoon([light] { return light->Intensity; }, 10.f);

	// The light adapts when a new floor is built above the old one, and when it is removed.
	const auto reach = [light] { return light->AttenuationRadius; };
	ATestFloor* const floor = World->Spawn<ATestFloor>(FVector(500, 0, -600));
	FQPBackgroundThread::RegisterActor(floor);
	ExpectSoon(reach, testing::FloatNear(1000.f, 0.1f));
	SetVariable(TEXT("pool.EnvironmentAware"), 1);
	floor->Destroy();
	FQPBackgroundThread::RemoveHandles({}, FVector(500, 0, -600));
	ExpectSoon(reach, testing::FloatNear(1500.f, 0.1f));
}

TEST_F(ComponentPool, LightsACeilingLampOnceItHasPower)
{
	Player.Reset();
	World.Reset();
	GetMutableDefault<UQPPoolSettings>()->ReloadConfig();
	SetVariable(TEXT("pool.light.count"), 50);
	Start(LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")));
	const auto build = [this](const TCHAR* type, double x) {
		return (*World)->SpawnActor<AQPBuildable>(
			LoadClass<AQPBuildable>(nullptr, type), FVector(x, 0, 0), FRotator::ZeroRotator);
	};
	AQPBuildable* const lamp = build(TEXT("/Game/Lights/Build_CeilingLamp.Build_CeilingLamp_C"), 300);
	AQPBuildable* const plant = build(TEXT("/Game/Power/Build_Battery.Build_Battery_C"), 3000);
	ExpectSoon([lamp] { return lamp->GetPoolHandles().IsEmpty(); }, false);
	EXPECT_THAT(GetLights(), IsEmpty()) << "there is no power yet";
	plant->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
	plant->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		lamp->FindComponentByClass<UQPPowerConnectionComponent>());
	ExpectSoon([this] { return GetLights(); }, ElementsAre(300));
	ExpectSoon([this] { return GetMeshes(); }, ElementsAre(300));
}

TEST_F(ComponentPool, ObeysTheMaximumNumberOfLights)
{
	for (int32 place = 1; place <= 6; ++place)
	{
		Build(place * 100);
	}
	const auto lights = [this] { return GetLights(); };
	const auto count = [this] { return GetComponents<USpotLightComponent>().Num(); };
	ExpectSoon(lights, ElementsAre(100, 200, 300));
	SetVariable(TEXT("pool.light.count"), 5);
	ExpectSoon(lights, ElementsAre(100, 200, 300, 400, 500));
	SetVariable(TEXT("pool.light.count"), 1);
	ExpectSoon(lights, ElementsAre(100));
	EXPECT_EQ(count(), 1);
	SetVariable(TEXT("pool.light.count"), -4);
	ExpectSoon(lights, IsEmpty());
	EXPECT_EQ(count(), 0);
	SetVariable(TEXT("pool.light.count"), 2);
	ExpectSoon(lights, ElementsAre(100, 200));
}

TEST_F(ComponentPool, SumsUpProducedItemsFromAllThreads)
{
	constexpr int32 Machines = 1000;
	ParallelFor(TEXT("Produce"), Machines, 1,
		[](int32 index) { FQPBackgroundThread::EnqueueProductionEntry(UQPItemDescriptor::StaticClass(), uint64(index) << 32); });
	// The thread processes its queue in order, so the earlier entries are done by then.
	Build(100);
	ExpectSoon([this] { return GetLights(); }, ElementsAre(100));
	FQPBackgroundThread::Runnable->EnsureCompletion();
	EXPECT_EQ(FQPBackgroundThread::Runnable->GetProductionTotal(UQPItemDescriptor::StaticClass()),
		uint64(Machines) * (Machines - 1) / 2 << 32);
}

TEST_F(ComponentPool, EndsWithItsWorld)
{
	Build(100);
	ExpectSoon([this] { return GetLights(); }, ElementsAre(100));

	FTestWorld::FOptions options;
	options.GameMode = AFactoryGameMode::StaticClass();
	FTestWorld other(options);
	ATestLamp* const guest = other.SpawnDeferred<ATestLamp>();
	guest->SetDecoration(Decoration);
	guest->FinishSpawning(FTransform::Identity, true);
	ExpectSoon([guest] { return guest->GetPoolHandles().IsEmpty(); }, false);

	Player.Reset();
	World.Reset();
	EXPECT_EQ(FQPBackgroundThread::Runnable, nullptr);
	EXPECT_TRUE(guest->GetPoolHandles().IsEmpty());
	FQPBackgroundThread::UpdateItemStateViaHandle(guest->GetPoolHandles(), false);
	guest->Destroy();
}

TEST_F(ComponentPool, WorksDuringFactoryTicksAndGarbageCollection)
{
	TArray<TWeakObjectPtr<ATestLamp>> lamps;
	for (int32 frame = 0; frame < 300; ++frame)
	{
		World->Spawn<ATestMachine>();
		lamps.Add(Build(frame));
		FQPBackgroundThread::UpdateItemStateViaHandle(lamps[frame - frame / 4]->GetPoolHandles(), frame % 2 == 0);
		if (frame % 3 == 0)
		{
			lamps[frame / 3]->Destroy();
		}
		(*Player)->GetViewTarget()->SetActorLocation(FVector(frame, 0, 0));
		World->Step();
		if (frame % 10 == 0)
		{
			CollectGarbage();
		}
	}
	ExpectSoon([this] { return CountInstances(); }, testing::Gt(0));
	for (const TWeakObjectPtr<ATestLamp>& lamp : lamps)
	{
		if (lamp.IsValid())
		{
			lamp->Destroy();
		}
	}
	ExpectSoon([this] { return GetLights(); }, IsEmpty());
	ExpectSoon([this] { return CountInstances(); }, 0);
}
