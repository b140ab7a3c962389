#include "LifeActors.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class ActorLife : public testing::Test
	{
	protected:
		ActorLife() { GetEvents().Empty(); }
		~ActorLife() override { GetEvents().Empty(); }

		static FActorSpawnParameters Named(const TCHAR* name)
		{
			FActorSpawnParameters parameters;
			parameters.Name = name;
			return parameters;
		}

		/** The events since the last call, one a line. */
		static FString TakeEvents() { return FString::Join(Exchange(GetEvents(), TArray<FString>()), TEXT("\n")); }

		FTestWorld World;
	};
}

TEST_F(ActorLife, RunsThroughAllStepsInOneSpawn)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>(FVector(1, 2, 3), Named(TEXT("A")));
	EXPECT_EQ(TakeEvents(), TEXT("Part.OnRegister\n"
								 "A.PostActorCreated\n"
								 "A.OnConstruction\n"
								 "A.PreInitializeComponents\n"
								 "Part.InitializeComponent\n"
								 "A.PostInitializeComponents\n"
								 "Part.BeginPlay\n"
								 "A.BeginPlay"));
	EXPECT_EQ(actor->GetActorLocation(), FVector(1, 2, 3));
	EXPECT_TRUE(actor->HasActorBegunPlay());

	actor->OnDestroyed.AddDynamic(actor, &ALifeActor::HandleDestroyed);
	EXPECT_TRUE(actor->Destroy());
	EXPECT_FALSE(actor->Destroy());
	EXPECT_EQ(TakeEvents(), TEXT("A.Destroyed\n"
								 "A.EndPlay(Destroyed)\n"
								 "Part.EndPlay\n"
								 "A.OnDestroyed\n"
								 "Part.OnUnregister\n"
								 "Part.OnComponentDestroyed"));
	EXPECT_FALSE(IsValid(actor));
}
