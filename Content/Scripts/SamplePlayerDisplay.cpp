#include "SamplePlayerDisplay.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Recipes/QPRecipe.h"
#include "SampleBuildList.h"

static void Show(const UUserWidget& display, const TCHAR* name, const FText& text)
{
	if (UTextBlock* const block = Cast<UTextBlock>(display.GetWidgetFromName(name)))
	{
		block->SetText(text);
	}
}

void USamplePlayerDisplay::NativeConstruct()
{
	Super::NativeConstruct();
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->mOnBestUseableActorUpdated.AddUniqueDynamic(this, &USamplePlayerDisplay::ShowLookedAt);
		body->TriggerBestUsableActorDelegate();
	}
}

void USamplePlayerDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	const AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const int32 health = body ? FMath::CeilToInt(100 * body->GetHealthPercentage()) : 0;
	if (health != ShownHealth)
	{
		ShownHealth = health;
		Show(*this, TEXT("Health"), FText::AsNumber(health));
	}
	const AQPBuildGun* const gun = body && body->IsBuildGunEquipped() ? body->GetBuildGun() : nullptr;
	const USampleBuildList* const list = gun ? Cast<USampleBuildList>(gun->GetCurrentState()) : nullptr;
	const TSubclassOf<UQPRecipe> offered = list ? list->GetRecipe() : nullptr;
	if (offered != ShownRecipe)
	{
		ShownRecipe = offered;
		Show(*this, TEXT("Building"), offered ? UQPRecipe::GetRecipeName(offered) : FText());
	}
}

void USamplePlayerDisplay::NativeDestruct()
{
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->mOnBestUseableActorUpdated.RemoveAll(this);
	}
	Super::NativeDestruct();
}

void USamplePlayerDisplay::ShowLookedAt(bool isValid, AActor* actor)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	Show(*this, TEXT("LookedAt"),
		isValid && body ? IQPUseableInterface::Execute_GetLookAtDecription(actor, body, body->GetCachedUseState()) : FText());
}
