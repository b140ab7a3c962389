#include "Components/WidgetComponent.h"

#include "Blueprint/UserWidget.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Engine/World.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "SceneInterface.h"
#include "TimerManager.h"
#include "Widgets/SWindow.h"

UWidgetComponent::UWidgetComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = true;
	SetGenerateOverlapEvents(false);
}

void UWidgetComponent::SetWidget(UUserWidget* widget)
{
	const UWorld* const world = GetWorld();
	Widget = world && !world->Scene->CanRender() ? nullptr : widget;
	ShowWidget();
}

void UWidgetComponent::SetWidgetClass(TSubclassOf<UUserWidget> type)
{
	WidgetClass = type;
	if (IsRegistered())
	{
		SetWidget(nullptr);
		InitWidget();
	}
}

void UWidgetComponent::ShowWidget()
{
	Window.Reset();
	if (Widget && IsRegistered())
	{
		Window = SNew(SWindow)[Widget->TakeWidget()];
	}
}

void UWidgetComponent::InitWidget()
{
	if (!Widget && WidgetClass && GetWorld()->Scene->CanRender())
	{
		SetWidget(CreateWidget(GetWorld(), WidgetClass));
	}
	if (Widget && GetMaterial(0))
	{
		CreateDynamicMaterialInstance(0);
	}
}

void UWidgetComponent::SetDrawSize(FVector2D size)
{
	DrawSize = FIntPoint(FMath::TruncToInt(size.X), FMath::TruncToInt(size.Y));
	if (RenderTarget)
	{
		RenderTarget->ResizeTarget(DrawSize.X, DrawSize.Y);
	}
}

UMaterialInstanceDynamic* UWidgetComponent::GetMaterialInstance() const
{
	return Cast<UMaterialInstanceDynamic>(GetMaterial(0));
}

void UWidgetComponent::OnRegister()
{
	Super::OnRegister();
	if (GetWorld()->Scene->CanRender())
	{
		ShowWidget();
		InitWidget();
		GetWorld()->GetTimerManager().SetTimerForNextTick(this, &UWidgetComponent::UpdateRenderTarget);
	}
}

void UWidgetComponent::OnUnregister()
{
	Window.Reset();
	Super::OnUnregister();
}

void UWidgetComponent::UpdateRenderTarget()
{
	if (!RenderTarget && Widget && Space == EWidgetSpace::World)
	{
		RenderTarget = NewObject<UTextureRenderTarget2D>(this);
		RenderTarget->InitAutoFormat(DrawSize.X, DrawSize.Y);
		if (UMaterialInstanceDynamic* const material = GetMaterialInstance())
		{
			material->SetTextureParameterValue(TEXT("SlateUI"), RenderTarget);
		}
	}
}

void UWidgetComponent::DrawWidgetToRenderTarget(float)
{
	UpdateRenderTarget();
	if (RenderTarget)
	{
		++NumDraws;
		DrawnWidget = Widget;
	}
}

void UWidgetComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	DrawWidgetToRenderTarget(deltaTime);
}
