#include "StoredTypes.h"
#include "ObjectTypes.h"

UStored* UStored::MakeFull(UObject* friendly)
{
	UStored* const stored = NewObject<UStored>();
	stored->bOn = true;
	stored->Large = -(int64(1) << 60);
	stored->Fraction = 0.1;
	stored->Kind = EStoredKind::Pipe;
	stored->Words = FText::FromString(TEXT("some words"));
	stored->Place = FTransform(FVector(1, 2, 3));
	stored->Bounds = FBox(FVector(-1), FVector(1));
	stored->Slots[0] = 4;
	stored->Slots[2] = 6;
	stored->Items.SetNum(2);
	stored->Items[1].Label = TEXT("plates");
	stored->Items[1].Amounts = {{TEXT("Iron"), 5}, {TEXT("Copper"), 7}};
	stored->Items[1].Unsaved = 9;
	stored->Fluid.Content = 12.5f;
	stored->Owner = friendly;
	stored->Type = UTestPart::StaticClass();
	stored->ByObject.Add(friendly, 1);
	stored->ByObject.Add(nullptr, 2);
	stored->Cells.Add(FIntVector(1, 2, 3), TEXT("cell"));
	stored->Points = {FVector(1, 0, 0), FVector(0, 1, 0)};
	stored->Soft = FSoftObjectPath(TEXT("/Game/Nowhere.Nothing"));
	stored->Weak = friendly;
	stored->Plain = 8;
	stored->Passing = 8;
	return stored;
}

bool FStoredSoftly::SerializeFromMismatchedTag(const FPropertyTag& tag, FArchive& archive)
{
	if (tag.Type == FName("ObjectProperty"))
	{
		FString path;
		archive << path;
		Path.SetPath(path);
		return true;
	}
	return false;
}
