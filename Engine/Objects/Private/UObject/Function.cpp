#include "UObject/Property.h"
#include "UObject/Script.h"

UClass* UFunction::GetOuterUClass() const
{
	return static_cast<UClass*>(GetOuter());
}

void UFunction::Link()
{
	Super::Link();
	NumParms = 0;
	for (TFieldIterator<FProperty> property(this); property; ++property)
	{
		++NumParms;
		FunctionFlags |= property->HasAnyPropertyFlags(CPF_OutParm) ? FUNC_HasOutParms : FUNC_None;
		if (property->HasAnyPropertyFlags(CPF_ReturnParm))
		{
			ReturnProperty = *property;
		}
	}
	ParmsSize = uint16(PropertiesSize);
	NameBit = 1ull << (GetTypeHash(GetFName()) >> 26);
}

void UFunction::Invoke(UObject* object, void* parameters) const
{
	if (ScriptBody)
	{
		const FFrame frame(this, object);
		ScriptBody(object, parameters);
	}
	else if (NativeBody)
	{
		NativeBody(object, parameters);
	}
}
