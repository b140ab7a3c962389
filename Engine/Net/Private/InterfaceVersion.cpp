#include "InterfaceVersion.h"

#include "Content/ContentCatalog.h"
#include "Misc/Crc.h"
#include "Misc/NetworkVersion.h"
#include "Modules/ModuleManager.h"
#include "UObject/Property.h"

namespace
{
	/** Has to be changed when a message or a net serializer writes data in another format, because types and names do not show this. */
	constexpr uint32 MessageFormat = 2;

	/**
	 * Describes the replicated members and remote functions that a class declares, the members of a struct, or the parameters of a
	 * function, in their order. Adds the structs among them to `structs`.
	 */
	FString Describe(const UStruct* type, TArray<const UStruct*>& structs)
	{
		FString text;
		const bool isClass = type->IsA<UClass>();
		const auto parents = isClass ? EIncludeSuperFlag::ExcludeSuper : EIncludeSuperFlag::IncludeSuper;
		for (TFieldIterator<FProperty> member(type, parents); member; ++member)
		{
			if (isClass ? !member->HasAnyPropertyFlags(CPF_Net) : member->HasAnyPropertyFlags(CPF_RepSkip))
			{
				continue;
			}
			text += FString::Printf(TEXT("%s %s %d;"), *member->GetCPPType(), *member->GetName(), member->ArrayDim);
			const FProperty* value = *member;
			while (const FArrayProperty* const array = CastField<FArrayProperty>(value))
			{
				value = array->Inner;
			}
			if (const FStructProperty* const structure = CastField<FStructProperty>(value))
			{
				structs.AddUnique(structure->Struct);
			}
			const FEnumProperty* const choice = CastField<FEnumProperty>(value);
			const FNumericProperty* const number = CastField<FNumericProperty>(value);
			const UEnum* const names = choice ? choice->GetEnum() : number ? number->GetIntPropertyEnum() : nullptr;
			for (int32 index = 0; names && index < names->NumEnums(); ++index)
			{
				text += names->GetNameStringByIndex(index) + TEXT(",");
			}
		}
		for (TFieldIterator<UFunction> function(type, EIncludeSuperFlag::ExcludeSuper); function; ++function)
		{
			if (function->HasAnyFunctionFlags(FUNC_Net))
			{
				text += function->GetName() + TEXT("(") + Describe(*function, structs);
			}
		}
		return text;
	}

	/** Hashes all native classes that have or inherit replicated members or remote functions, and the structs that are sent. */
	uint32 HashInterface()
	{
		uint32 sum = MessageFormat;
		TArray<const UStruct*> structs;
		TSet<const UStruct*> hashed;
		const auto add = [&](const UStruct* type)
		{
			const FString text = Describe(type, structs);
			const UStruct* const parent = type->GetSuperStruct();
			if (!text.IsEmpty() || hashed.Contains(parent))
			{
				hashed.Add(type);
				// In lower case, because the case of names can differ between processes.
				const FString line = (type->GetName() + TEXT(" ") + GetNameSafe(parent) + TEXT(":") + text).ToLower();
				// A sum, because the order of the classes depends on the order in which libraries are loaded.
				sum += FCrc::MemCrc32(*line, line.Len() * int64(sizeof(TCHAR)));
			}
		};
		// Parents come before the classes that derive from them.
		TArray<UClass*> classes;
		GetDerivedClasses(UObject::StaticClass(), classes);
		for (const UClass* type : classes)
		{
			if (type->IsNative())
			{
				add(type);
			}
		}
		// The loop also handles the structs that `add` finds.
		for (int32 index = 0; index < structs.Num(); ++index)
		{
			add(structs[index]);
		}
		return sum;
	}
}

FString UE::Net::GetInterfaceVersion()
{
	// Zero before the first call. Reset to zero when a library is loaded, because the library may contain more classes.
	static uint32 fingerprint = 0;
	[[maybe_unused]] static const FDelegateHandle reset =
		FModuleManager::Get().OnLibraryLoaded().AddLambda([] { fingerprint = 0; });
	if (fingerprint == 0)
	{
		fingerprint = HashInterface();
	}
	return FString::Printf(
		TEXT("%s %08x-%08x"), *FNetworkVersion::GetProjectVersion(), fingerprint, FContentCatalog::Get().GetChecksum());
}
