#include "Components/WidgetComponent.h"
#include "Engine/CanvasRenderTarget2D.h"
#include "Materials/Material.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Misc/App.h"
#include "TestWorld.h"
#include "TimerManager.h"
#include "VisualTypes.h"

#include <gtest/gtest.h>

TEST(WidgetComponent, HasARenderTargetOnTheNextTick)
{
	FTestWorld world;
	UWidgetComponent* const component = NewObject<UWidgetComponent>(world.Spawn<AActor>());
	UPlainWidget* const widget = NewObject<UPlainWidget>();
	UMaterial* const material = NewObject<UMaterial>();
	component->SetWidget(widget);
	component->SetDrawSize(FVector2D(300, 150));
	component->SetMaterial(0, material);
	component->RegisterComponent();
	ASSERT_TRUE(component->GetMaterialInstance());
	EXPECT_EQ(component->GetMaterialInstance()->Parent, material);
	EXPECT_FALSE(component->GetRenderTarget());

	// As signs do: they check once, draw once, and need no further updates.
	bool wasThere = false;
	world->GetTimerManager().SetTimerForNextTick(
		[&]
		{
			wasThere = component->GetRenderTarget() != nullptr;
			component->SetComponentTickEnabled(false);
			component->DrawWidgetToRenderTarget(1.f);
		});
	const int32 draws = component->GetNumDraws();
	world.Step(1.f / 64, 3);
	EXPECT_TRUE(wasThere);
	EXPECT_LE(component->GetNumDraws(), draws + 2);
	EXPECT_EQ(component->GetDrawnWidget(), widget);
	EXPECT_EQ(component->GetRenderTarget()->GetSurfaceWidth(), 300.f);

	TGuardValue<bool> off(FProcessFacts::Get().CanRender, false);
	component->SetWidget(widget);
	EXPECT_FALSE(component->GetUserWidgetObject());
}

TEST(CanvasRenderTarget, IsPaintedOnRequest)
{
	TakeVisualEvents();
	UCanvasRenderTarget2D* const screen =
		UCanvasRenderTarget2D::CreateCanvasRenderTarget2D(nullptr, UCanvasRenderTarget2D::StaticClass(), 64, -3);
	UPainter* const painter = NewObject<UPainter>();
	screen->OnCanvasRenderTargetUpdate.BindDynamic(painter, &UPainter::Paint);
	screen->UpdateResource();
	screen->OnCanvasRenderTargetUpdate.Unbind();
	screen->UpdateResource();
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("64x1")}));
}
