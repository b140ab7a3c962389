#include "Engine/GameInstance.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "SessionDefinition.h"
#include "SignificanceManagerAccelerated.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SampleGame, ConfiguresItsLibraries)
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
