#include "CoreMinimal.h"
#include "ObjectTypes.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

/** Listeners that belong to an object need not be removed. They are not called any more once the object is marked as garbage. */
TEST(ObjectDelegates, DoNotCallDestroyedObjects)
{
	UTestPart* const dying = NewObject<UTestPart>(GetTransientPackage(), TEXT("Dying"));
	UTestPart* const staying = NewObject<UTestPart>(GetTransientPackage(), TEXT("Staying"));
	FSimpleMulticastDelegate event;
	FString heard;
	for (UTestPart* part : {staying, dying})
	{
		event.AddUObject(part, &UTestPart::PostLoad);
		event.AddWeakLambda(part, [part, &heard] { heard += part->GetName(); });
	}
	const FSimpleDelegate single = FSimpleDelegate::CreateUObject(dying, &UTestPart::PostLoad);
	EXPECT_EQ(single.GetUObject(), dying);

	UTestPart::Log.Reset();
	event.Broadcast();
	EXPECT_EQ(heard, TEXT("DyingStaying"));
	EXPECT_EQ(UTestPart::Log, (TArray<FString>{TEXT("load Dying"), TEXT("load Staying")}));

	dying->MarkAsGarbage();
	EXPECT_FALSE(single.IsBound());
	EXPECT_FALSE(single.ExecuteIfBound());
	EXPECT_EQ(single.GetUObject(), nullptr);
	event.Broadcast();
	EXPECT_EQ(heard, TEXT("DyingStayingStaying"));
	EXPECT_EQ(UTestPart::Log.Num(), 3);

	EXPECT_EQ(event.RemoveAll(staying), 2);
	EXPECT_FALSE(event.IsBound());
}
