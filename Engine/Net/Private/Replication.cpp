#include "Net/Replication.h"

#include "UObject/Property.h"

const FProperty* GetReplicatedProperty(UClass* type, int32 repIndex)
{
	type->SetUpRuntimeReplicationData();
	return type->ClassReps[repIndex].Property;
}

void RegisterReplicatedLifetimeProperty(
	const FProperty* property, TArray<FLifetimeProperty>& outProperties, const FDoRepLifetimeParams& params)
{
	checkf(property && property->HasAnyPropertyFlags(CPF_Net), TEXT("%s is not marked Replicated."),
		property ? *property->GetPathName() : TEXT("The property"));
	DisableReplicatedLifetimeProperty(property, outProperties);
	for (int32 index = 0; index < property->ArrayDim; ++index)
	{
		outProperties.Add({uint16(property->RepIndex + index), params.Condition, params.RepNotifyCondition, params.bIsPushBased});
	}
}

void DisableReplicatedLifetimeProperty(const FProperty* property, TArray<FLifetimeProperty>& outProperties)
{
	const int32 first = property->RepIndex;
	outProperties.RemoveAll([first, end = first + property->ArrayDim](const FLifetimeProperty& registered)
		{ return registered.RepIndex >= first && registered.RepIndex < end; });
}
