#include "Misc/Char.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "UObject/Property.h"
#include "UObject/Script.h"
#include "UObject/StructOnScope.h"

// Calls of functions by name

UFunction* UObject::FindFunction(FName name) const
{
	return GetClass()->FindFunctionByName(name);
}

UFunction* UObject::FindFunctionChecked(FName name) const
{
	UFunction* const function = FindFunction(name);
	checkf(function, TEXT("%s has no function %s."), *GetFullName(), *name.ToString());
	return function;
}

bool UObject::ImplementsInterface(const UClass* interfaceClass) const
{
	return GetClass()->ImplementsInterface(interfaceClass);
}

void UObject::ProcessEvent(UFunction* function, void* parameters)
{
	const bool isHeldBack = function->HasAnyFunctionFlags(FUNC_BlueprintAuthorityOnly) && FFrame::GetCurrent();
	if (function->HasAnyFunctionFlags(FUNC_Net | FUNC_BlueprintCosmetic) || isHeldBack)
	{
		const int32 callspace = GetFunctionCallspace(function, nullptr);
		// Sends the call first, so that other computers receive it before the calls that the function makes.
		if (callspace & FunctionCallspace::Remote)
		{
			CallRemoteFunction(function, parameters, nullptr, nullptr);
		}
		if (!(callspace & FunctionCallspace::Local))
		{
			return;
		}
	}
	const UFunction* const script = GetClass()->FindScriptOverride(function);
	(script ? script : function)->Invoke(this, parameters);
}

bool UObject::ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor)
{
	return CallFunctionByNameWithArguments(line, output, executor);
}

namespace
{
	/** Reads the text for one parameter from the line. If the last parameter is a string, it gets all remaining text. */
	FString TakeArgument(const TCHAR*& line, const FProperty* parameter)
	{
		while (FChar::IsWhitespace(*line))
		{
			++line;
		}
		const bool isLast = !parameter->Next || parameter->Next->HasAnyPropertyFlags(CPF_ReturnParm);
		if (isLast && parameter->IsA<FStrProperty>() && *line != '"')
		{
			const FString rest = FString(line).TrimEnd();
			line += FCString::Strlen(line);
			return rest;
		}
		return FParse::Token(line, false);
	}
}

bool UObject::CallFunctionByNameWithArguments(
	const TCHAR* line, FOutputDevice& output, UObject* executor, bool forceCallWithNonExec)
{
	FString name;
	if (!FParse::Token(line, name, false))
	{
		return false;
	}
	UFunction* const function = FindFunction(FName(*name, FNAME_Find));
	if (!function || (!forceCallWithNonExec && !function->HasAnyFunctionFlags(FUNC_Exec)))
	{
		return false;
	}

	// Parameters without an argument are 0, empty or null.
	FStructOnScope parameters(function);
	for (TFieldIterator<FProperty> parameter(function); parameter; ++parameter)
	{
		if (parameter->HasAnyPropertyFlags(CPF_ReturnParm))
		{
			continue;
		}
		const FString text = TakeArgument(line, *parameter);
		void* const value = parameter->ContainerPtrToValuePtr(parameters.GetStructMemory());
		if (!text.IsEmpty() && !parameter->ImportText(*text, value, this, PPF_None, &output))
		{
			output.Logf(TEXT("%s: '%s' is no value for %s (%s)"), *function->GetName(), *text, *parameter->GetName(),
				*parameter->GetCPPType());
			return true;
		}
	}
	ProcessEvent(function, parameters.GetStructMemory());
	return true;
}
