#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "ContentBench.h"
#include "Engine/StaticMesh.h"
#include "JoinedPlayers.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"

using PipeStands = FJoinedPlayersTest;

TEST_F(PipeStands, KeepTheirHeightAndAngleOnClients)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const struct
	{
		float Length;
		float Angle;
		/** Expected mesh. The building's descriptor has meshes for heights of 100, 200 and 300. */
		const TCHAR* Mesh;
	} stands[] = {{80, 0, TEXT("Mesh_BeltPoleLow")}, {220, 30, TEXT("Mesh_BeltPole")}, {900, -45, TEXT("Mesh_BeltPoleHigh")}};
	for (const auto& [length, angle, mesh] : stands)
	{
		const FTransform place(FVector(500, length, 0));
		AQPBuildablePipelineSupport* const stand = Bench.Server->SpawnActorDeferred<AQPBuildablePipelineSupport>(
			LoadSample<AActor>(TEXT("Pipes/Build_PipeStand")), place);
		stand->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipeStand")));
		stand->SetSupportLength(length);
		stand->SetVerticalAngle(angle);
		stand->FinishSpawning(place);
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, stand) != nullptr; }));
		Bench.Step(8);
		for (const AQPBuildablePipelineSupport* const seen : {stand, Bench.FindCopy(ann, stand)})
		{
			const UQPPipeConnectionComponentBase* const top = seen->GetSnapConnection();
			EXPECT_NEAR(length, top->GetComponentLocation().Z, 1) << seen->HasAuthority();
			EXPECT_NEAR(angle, top->GetComponentRotation().Pitch, 1) << seen->HasAuthority();
			EXPECT_EQ(EPipeConnectionType::PCT_SNAP_ONLY, top->GetPipeConnectionType());
			EXPECT_EQ(mesh, seen->FindComponentByClass<UQPColoredInstanceMeshProxy>()->GetStaticMesh()->GetName());
		}
	}
}

TEST_F(PipeStands, WithMeshInstancesAreSolidOnlyWhereTheirMeshIs)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Stands.json"),
		R"({ "Build_LightStand": { "parent": "/Game/Pipes/Build_PipeStand", "mCanContainLightweightInstances": true } })");
	const FVector place(0, 5000, 0);
	AQPBuildablePipelineSupport* const stand = Bench.Server->SpawnActorDeferred<AQPBuildablePipelineSupport>(
		LoadClass<AActor>(nullptr, TEXT("/Test/Build_LightStand.Build_LightStand_C")), FTransform(place));
	stand->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipeStand")));
	stand->SetSupportLength(100);
	stand->FinishSpawning(FTransform(place));
	const auto isSolidAt = [&](double height)
	{
		const FVector start = place + FVector(-500, 0, height);
		return Bench.Server->LineTraceTestByChannel(start, start + FVector(1000, 0, 0), ECC_Visibility);
	};
	EXPECT_TRUE(isSolidAt(50));
	EXPECT_FALSE(isSolidAt(350)) << "the default mesh of the class is higher";
}
