#include "Equipment/QPEquipment.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "TestWorld.h"
#include "UObject/CoreNet.h"
#include "UObject/ObjectIterator.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

/** Checks that GetLifetimeReplicatedProps registers all members that are marked Replicated, and that each OnRep function has a member. */
TEST(ReplicatedMembers, AreRegisteredWithTheirNotifies)
{
	GetTestEngine();
	TSet<FString> missing;
	int32 numChecked = 0;
	for (TObjectIterator<UClass> type; type; ++type)
	{
		TArray<FLifetimeProperty> registered;
		type->GetDefaultObject()->GetLifetimeReplicatedProps(registered);
		TSet<FName> notifies;
		for (TFieldIterator<FProperty> member(*type); member; ++member)
		{
			if (!member->HasAnyPropertyFlags(CPF_Net))
			{
				continue;
			}
			++numChecked;
			notifies.Add(member->RepNotifyFunc);
			const auto isMember = [&](const FLifetimeProperty& entry) { return entry.RepIndex == member->RepIndex; };
			// Each computer sets the instigator of equipment itself.
			const bool isDisabled = type->IsChildOf<AQPEquipment>() && member->GetFName() == TEXT("Instigator");
			if (!isDisabled && !registered.ContainsByPredicate(isMember))
			{
				missing.Add(member->GetPathName());
			}
		}
		if (const auto* const conditional = Cast<IQPConditionalReplicationInterface>(type->GetDefaultObject()))
		{
			TArray<FQPCondReplicatedProperty> members;
			conditional->GetConditionalReplicatedProps(members);
			for (const FQPCondReplicatedProperty& member : members)
			{
				notifies.Add(member.RepNotifyFunction ? member.RepNotifyFunction->GetFName() : NAME_None);
			}
		}
		for (TFieldIterator<UFunction> function(*type); function; ++function)
		{
			if (function->GetName().StartsWith(TEXT("OnRep_")) && !notifies.Contains(function->GetFName()))
			{
				missing.Add(function->GetPathName());
			}
		}
	}
	EXPECT_GT(numChecked, 0);
	EXPECT_EQ(FString::Join(missing.Array(), TEXT(" ")), FString());
}
