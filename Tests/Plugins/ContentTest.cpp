#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"
#include "SessionDefinition.h"
#include "SignalrySubsystem.h"
#include "SignificanceManagerAccelerated.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SampleGame, ConfiguresItsPlugins)
{
	FTestWorld world;
	EXPECT_TRUE(Cast<USignificanceManagerAccelerated>(USignificanceManager::Get(world)));
	EXPECT_EQ(USignificanceManager::Get(world)->GetWorld(), (UWorld*)world);

	const UNetlaceState& state = *world.GetGameInstance().GetSubsystem<UNetlaceSubsystem>()->GetNetlaceState();
	const USessionDefinition* const first = state.GetDefaultSessionDefinition();
	ASSERT_TRUE(first);
	EXPECT_EQ(state.GetSessionDefinitionByName(first->GetFName()), first);
	EXPECT_EQ(state.GetSessionDefinitionByName(TEXT("Absent")), nullptr);
	FSessionSettingsProfile profile;
	EXPECT_TRUE(first->GetProfile(first->DefaultProfileName, profile));
	EXPECT_FALSE(first->GetProfile(TEXT("Absent"), profile));
	EXPECT_EQ(profile.Name, first->DefaultProfileName);
}

TEST(SampleGame, RunsWithoutOptionalPlugins)
{
	const TGuardValue noEvents(USignalrySubsystem::bIsAbsent, true);
	const TGuardValue noOnline(UNetlaceSubsystem::bIsAbsent, true);
	const TGuardValue noInstances(AProxmeshManager::bIsAbsent, true);
	const TGuardValue noSignificance(USignificanceManager::bIsAbsent, true);
	FTestWorld world;
	const UGameInstance& game = world.GetGameInstance();
	EXPECT_FALSE(game.GetSubsystem<USignalrySubsystem>() || game.GetSubsystem<UNetlaceSubsystem>());
	EXPECT_FALSE(game.GetSubsystem<UCommonUserSubsystem>() || game.GetSubsystem<UCommonSessionSubsystem>());
	EXPECT_FALSE(USignificanceManager::Get(world));
	FInstanceHandle* handle = nullptr;
	AProxmeshManager::SetInstanceFromDataStatic(world.Spawn<AActor>(), FTransform(), FInstanceData(), handle, false);
	EXPECT_FALSE(handle || AProxmeshManager::GetInstanceManager(world));
}
