// Debug texts, and the canvas that stores them

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/Font.h"
#include "GameFramework/HUD.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

namespace
{
	float GetLineHeight(const UFont* font)
	{
		return font ? font->GetMaxCharHeight() : 12.f;
	}
}

float UCanvas::DrawText(const UFont* font, const FString& text, float x, float y)
{
	Texts.Add({text, FVector2D(x, y), DrawColor});
	return GetLineHeight(font);
}

void UCanvas::K2_DrawLine(const FVector2D&, const FVector2D&, float, FLinearColor)
{
	++ShapeCount;
}

void UCanvas::K2_DrawBox(const FVector2D&, const FVector2D&, float, FLinearColor)
{
	++ShapeCount;
}

void UCanvas::Clear()
{
	Texts.Reset();
	ShapeCount = 0;
}

void FDisplayDebugManager::Initialize(UCanvas* canvas, const UFont* font, const FVector2D& position)
{
	Canvas = canvas;
	Font = font;
	Position = Start = position;
}

float FDisplayDebugManager::GetYStep() const
{
	return GetLineHeight(Font) * 1.14f;
}

void FDisplayDebugManager::DrawString(const FString& text, float xOffset)
{
	if (Canvas)
	{
		Canvas->SetDrawColor(Color);
		Canvas->DrawText(Font, text, float(Position.X) + xOffset, float(Position.Y));
		Position.Y += GetYStep();
	}
}

void FDisplayDebugManager::AddColumnIfNeeded()
{
	if (Canvas && Canvas->SizeY > 0 && Position.Y + GetYStep() > Canvas->SizeY)
	{
		Position = FVector2D(Position.X + Canvas->SizeX / 4, Start.Y);
	}
}

AHUD::AHUD(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickGroup = TG_PostUpdateWork;
}

void AHUD::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	DrawHUD();
}

void AHUD::ShowDebug(FName DebugType)
{
	if (DebugType.IsNone())
	{
		DebugDisplay.Reset();
	}
	else if (DebugDisplay.Remove(DebugType) == 0)
	{
		DebugDisplay.Add(DebugType);
	}
	bShowDebugInfo = !DebugDisplay.IsEmpty();
}

void AHUD::ShowDebugInfo(float& yl, float& yPos)
{
	if (!DebugCanvas || !PlayerOwner)
	{
		return;
	}
	const FDebugDisplayInfo info(DebugDisplay, ToggledDebugCategories);
	AActor* const target = PlayerOwner->GetViewTarget();
	if (IsValid(target) && target != PlayerOwner)
	{
		target->DisplayDebug(DebugCanvas, info, yl, yPos);
	}
	PlayerOwner->DisplayDebug(DebugCanvas, info, yl, yPos);
}

void AHUD::DrawHUD()
{
	if (!bShowDebugInfo || !PlayerOwner)
	{
		DebugCanvas = nullptr;
		return;
	}
	if (!DebugCanvas)
	{
		DebugCanvas = NewObject<UCanvas>(this);
		int32 width = 0;
		int32 height = 0;
		PlayerOwner->GetViewportSize(width, height);
		DebugCanvas->SizeX = width;
		DebugCanvas->SizeY = height;
	}
	DebugCanvas->Clear();
	DebugCanvas->DisplayDebugManager.Initialize(DebugCanvas, UEngine::GetSmallFont(), FVector2D(4., 50.));
	float yl = DebugCanvas->DisplayDebugManager.GetYStep();
	float yPos = 50.f;
	ShowDebugInfo(yl, yPos);
}

void AActor::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo&, float&, float&)
{
	FDisplayDebugManager& text = canvas->DisplayDebugManager;
	text.SetDrawColor(FColor::White);
	text.DrawString(FString::Printf(TEXT("%s at %s"), *GetName(), *GetActorLocation().ToString()));
}

void APawn::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	Super::DisplayDebug(canvas, info, yl, yPos);
	canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("Controller %s"), *GetNameSafe(GetController())));
}

void APlayerController::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	Super::DisplayDebug(canvas, info, yl, yPos);
	canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("Looks at %s"), *GetNameSafe(GetViewTarget())));
}
