#include "Components/SceneCaptureComponent2D.h"
#include "Components/StaticMeshComponent.h"
#include "ContentBench.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Interface/QPRenderTargetStage.h"
#include "Items/QPItemDescriptor.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(RenderTargetStage, CapturesTheComponentsOnIt)
{
	const FContentFolder content{TEXT("/Test/")};
	content.Write(TEXT("Stages.json"),
		R"({ "Stage": { "parent": "QPRenderTargetStage", "mDynamicRenderTarget": true, "mDynamicRenderTargetSizeX": 64 } })");
	FTestWorld world;
	EXPECT_FALSE(world->SpawnActor<AQPRenderTargetStage>()->GetRenderTarget()) << "content gives it one";
	AQPRenderTargetStage* const stage =
		world->SpawnActor<AQPRenderTargetStage>(LoadClass<AActor>(nullptr, TEXT("/Test/Stage.Stage_C")));
	ASSERT_TRUE(stage->GetRenderTarget());
	EXPECT_EQ(stage->GetRenderTarget()->GetSurfaceWidth(), 64.f);

	const auto* const camera = stage->FindComponentByClass<USceneCaptureComponent2D>();
	UStaticMeshComponent* const thing = NewObject<UStaticMeshComponent>(stage);
	thing->SetupAttachment(stage->GetStage());
	thing->RegisterComponent();
	stage->UpdateRenderedComponents();
	EXPECT_TRUE(camera->ShowOnlyComponents.Contains(thing));
	world.Step();
	EXPECT_EQ(camera->GetNumCaptures(), 0);
	stage->CaptureOnce();
	stage->BeginCapture();
	world.Step(0.1f, 3);
	stage->EndCapture();
	world.Step();
	EXPECT_EQ(camera->GetNumCaptures(), 4);

	FItemView view;
	view.Distance = 200;
	view.FocalOffset = FVector(0, 0, 50);
	view.CameraPitch = 0;
	stage->SetView(view);
	EXPECT_TRUE(camera->GetRelativeLocation().Equals(FVector(200, 0, 50), 0.01)) << "looks back along the axis";
	stage->SetPreviewDistance(0);
	EXPECT_TRUE(camera->GetRelativeLocation().IsNearlyZero());
}
