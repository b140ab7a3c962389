#include "Interface/QPRenderTargetStage.h"

#include "Components/SceneCaptureComponent2D.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Items/QPItemDescriptor.h"

AQPRenderTargetStage::AQPRenderTargetStage()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	mSceneCaptureComponent = CreateDefaultSubobject<USceneCaptureComponent2D>(TEXT("SceneCapture"));
	mSceneCaptureComponent->SetupAttachment(RootComponent);
	mSceneCaptureComponent->SetRelativeLocationAndRotation(FVector(900., 0., 800.), FRotator(-45., 180., 0.));
	mSceneCaptureComponent->bCaptureEveryFrame = false;
	mSceneCaptureComponent->bCaptureOnMovement = false;
	mStage = CreateDefaultSubobject<USceneComponent>(TEXT("Stage"));
	mStage->SetupAttachment(RootComponent);
}

void AQPRenderTargetStage::BeginPlay()
{
	Super::BeginPlay();
	if (mDynamicRenderTarget)
	{
		UTextureRenderTarget2D* const target = NewObject<UTextureRenderTarget2D>(this, UTextureRenderTarget2D::StaticClass(),
			MakeUniqueObjectName(this, UTextureRenderTarget2D::StaticClass(), TEXT("RenderTargetStage")));
		mSceneCaptureComponent->TextureTarget = target;
		target->InitCustomFormat(mDynamicRenderTargetSizeX, mDynamicRenderTargetSizeY, mDynamicPixelFormat, false);
		target->ClearColor = FLinearColor::Transparent;
	}
}

void AQPRenderTargetStage::BeginCapture()
{
	mSceneCaptureComponent->bCaptureEveryFrame = true;
}

void AQPRenderTargetStage::EndCapture()
{
	mSceneCaptureComponent->bCaptureEveryFrame = false;
}

void AQPRenderTargetStage::CaptureOnce()
{
	mSceneCaptureComponent->CaptureScene();
}

UTextureRenderTarget2D* AQPRenderTargetStage::GetRenderTarget() const
{
	return mSceneCaptureComponent->TextureTarget;
}

void AQPRenderTargetStage::UpdateRenderedComponents()
{
	mSceneCaptureComponent->ClearShowOnlyComponents();
	mSceneCaptureComponent->ShowOnlyActorComponents(this);
}

void AQPRenderTargetStage::SetPreviewDistance(float distance)
{
	const USceneCaptureComponent2D* const asMade = GetClass()->GetDefaultObject<AQPRenderTargetStage>()->mSceneCaptureComponent;
	mSceneCaptureComponent->SetRelativeLocation(asMade->GetRelativeLocation().GetSafeNormal() * distance);
}

void AQPRenderTargetStage::SetView(const FItemView& view)
{
	FRotator rotation = GetClass()->GetDefaultObject<AQPRenderTargetStage>()->mSceneCaptureComponent->GetRelativeRotation();
	rotation.Pitch = view.CameraPitch;
	mSceneCaptureComponent->SetRelativeLocationAndRotation(view.FocalOffset - rotation.Vector() * view.Distance, rotation);
}
