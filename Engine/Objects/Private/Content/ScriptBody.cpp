#include "Content/ScriptBody.h"

FString FScriptBodySignature::FindDifference(const UStruct* event, const UClass& type) const
{
	if (!type.IsChildOf(Self()))
	{
		return FString::Printf(TEXT("needs a %s, which %s is not"), *Self()->GetName(), *type.GetName());
	}
	const FFits* fits = Parameters;
	const FProperty* result = nullptr;
	for (TFieldIterator<FProperty> property(event); property; ++property)
	{
		if (property->HasAnyPropertyFlags(CPF_ReturnParm))
		{
			result = *property;
		}
		else if (!*fits)
		{
			return FString::Printf(TEXT("lacks the parameter %s %s"), *property->GetCPPType(), *property->GetAuthoredName());
		}
		else if (!(*fits++)(**property))
		{
			return FString::Printf(
				TEXT("has another type for the parameter %s %s"), *property->GetCPPType(), *property->GetAuthoredName());
		}
	}
	if (*fits)
	{
		return TEXT("has too many parameters");
	}
	if (result ? !Result || !Result(*result) : Result != nullptr)
	{
		return FString::Printf(TEXT("has to return %s"), result ? *result->GetCPPType() : TEXT("nothing"));
	}
	return FString();
}
