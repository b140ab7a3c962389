#include "Pipes/Tubes/QPPlayerPipeHyperData.h"

#include "Serialization/Archive.h"
#include "UObject/ObjectGlobals.h"

bool FQPPipeHyperDynamicPipeData::Serialize(FArchive& archive)
{
	FString type = Data.GetStruct() ? Data.GetStruct()->GetPathName() : FString();
	archive << type;
	if (archive.IsLoading())
	{
		Data.Reset();
		const UScriptStruct* const found = type.IsEmpty() ? nullptr : FindObject<UScriptStruct>(nullptr, *type);
		if (found && found->IsChildOf(::StaticStruct<FQPPipeHyperBasePipeData>()))
		{
			Data.InitializeFromStruct(found);
		}
		else if (!type.IsEmpty())
		{
			archive.SetError();
		}
	}
	if (Data.IsValid())
	{
		Data.GetStruct()->SerializeItem(archive, Data.GetStructMemory(), nullptr);
	}
	return true;
}
