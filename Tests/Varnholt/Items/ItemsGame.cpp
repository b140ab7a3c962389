#include "ItemsGame.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponentTrash.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPRecipeRCO.h"

AItemsGameMode::AItemsGameMode()
{
	GameStateClass = AQPGameState::StaticClass();
	PlayerControllerClass = AQPPlayerController::StaticClass();
	DefaultPawnClass = AQPCharacterPlayer::StaticClass();
}

void AItemsGameMode::InitGameState()
{
	Super::InitGameState();
	GetGameState<AQPGameState>()->Init();
}

void AItemsGameMode::PostLogin(APlayerController* newPlayer)
{
	CastChecked<AQPPlayerController>(newPlayer)->RegisterRemoteCallObjectClass(UQPRecipeRCO::StaticClass());
	Super::PostLogin(newPlayer);
}

bool UPathPackageMap::SerializeObject(FArchive& archive, UClass* type, UObject*& object)
{
	FString path = object ? object->GetPathName() : FString();
	archive << path;
	object = archive.IsLoading() ? FindObject<UObject>(nullptr, *path) : object;
	return true;
}

ATestCrate::ATestCrate()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	Inventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
	Trash = CreateDefaultSubobject<UQPInventoryComponentTrash>(TEXT("Trash"));
}

ATestItemHolder::ATestItemHolder()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void ATestItemHolder::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(ATestItemHolder, Stack);
}

FQPDynamicStruct ATestItemHolder::ConvertToItemState(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	const FTestItemState state{Charge, itemClass->GetName()};
	return FQPDynamicStruct(FTestItemState::StaticStruct(), &state);
}

ATestReceiver::ATestReceiver()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
}

void ATestReceiver::ReceiveRadiation_Implementation(float amount, float, FVector direction, TSubclassOf<UDamageType>)
{
	Amount = amount;
	Direction = direction;
	++Calls;
}
