#include "SourceFile.h"
#include "Specifiers.h"
#include "Templates.h"

namespace HeaderTool
{
	namespace
	{
		bool IsOut(const Variable& parameter)
		{
			return parameter.Type.IsReference && !(parameter.Type.IsConst && !parameter.Type.Pointers);
		}

		std::string GetFlags(const Variable& parameter)
		{
			std::string flags = JoinFlags("CPF_Parm", parameter.Specifiers, ParameterRules);
			AddFlag(flags, IsOut(parameter) ? "CPF_OutParm" : parameter.Type.IsReference ? "CPF_ConstParm" : "");
			return flags;
		}

		std::string GetFlags(const Function& function)
		{
			std::string flags = JoinFlags("", function.Specifiers, FunctionRules);
			AddFlag(flags, function.IsContentEvent() || function.IsNativeEvent() ? "" : "FUNC_Native");
			AddFlag(flags, function.IsConst ? "FUNC_Const" : "");
			AddFlag(flags, function.IsStatic ? "FUNC_Static" : "");
			constexpr std::string_view access[] = {"FUNC_Public", "FUNC_Protected", "FUNC_Private"};
			AddFlag(flags, access[int(function.Access)]);
			return flags;
		}

		// A block is a generated struct whose members are the parameters and the return value of a function.

		bool HasBlock(const Function& function)
		{
			return !function.Parameters.empty() || !function.Result.IsVoid();
		}

		std::string GetBlockName(const Function& function)
		{
			return std::string(function.Name) + "_Block";
		}

		void WriteBlock(const Function& function, SourceFile& file)
		{
			std::string members;
			const auto add = [&](const TypeName& type, std::string_view name)
			{
				file.IncludeDefinition(type);
				members += Fill("\t\t$0 $1;\n", {type.ToValueText(), name});
			};
			for (const Variable& parameter : function.Parameters)
			{
				add(parameter.Type, parameter.Name);
			}
			if (!function.Result.IsVoid())
			{
				add(function.Result, "ReturnValue");
			}
			file.Add(Fill("\tstruct $0\n\t{\n$1\t};\n", {GetBlockName(function), members}));
		}

		/** Writes a static function that takes the parameters as a generated struct, and calls `function`. Used for calls by name. */
		void WriteEntry(const Type& type, const Function& function, SourceFile& file)
		{
			const std::string arguments =
				Join(function.Parameters, [](const Variable& parameter) { return "block." + std::string(parameter.Name); });
			const std::string target = function.IsStatic ? std::string(type.Name) + "::" : "self->";

			std::string body;
			if (HasBlock(function))
			{
				body += Fill("\t\tauto& block = *static_cast<$0*>(memory);\n", {GetBlockName(function)});
			}
			if (type.Kind == TypeKind::Interface)
			{
				body += Fill("\t\tauto* const self = Cast<$0>(object);\n\t\tif (!self)\n\t\t{\n\t\t\treturn;\n\t\t}\n",
					{type.NativeHalf()});
			}
			else if (!function.IsStatic)
			{
				body += Fill("\t\tauto* const self = static_cast<$0*>(object);\n", {type.Name});
			}
			if (function.Has("WithValidation"))
			{
				body += Fill(R"cpp(
		if (!self->$0_Validate($1))
		{
			RPC_ValidateFailed(TEXT("$0_Validate"));
			return;
		}
)cpp",
					{function.Name, arguments});
			}
			body += Fill(
				"\t\t$0$1$2$3($4);\n", {function.Result.IsVoid() ? "" : "block.ReturnValue = ", target, function.Name,
										   function.IsRemote() || function.IsNativeEvent() ? "_Implementation" : "", arguments});
			file.Add(Fill("\tstatic void Call$0(UObject* object, void* memory)\n\t{\n$1\t}\n", {function.Name, body}));
		}

		void WriteParameters(const Function& function, SourceFile& file)
		{
			const std::string block = GetBlockName(function);
			for (const Variable& parameter : function.Parameters)
			{
				WriteProperty(parameter, block, GetFlags(parameter), 0, file);
			}
			if (!function.Result.IsVoid())
			{
				Variable result;
				result.Name = "ReturnValue";
				result.Type = function.Result;
				WriteProperty(result, block, "CPF_Parm | CPF_OutParm | CPF_ReturnParm", 0, file);
			}
		}

		// Generated function bodies. Their local variables end in '_' to avoid conflicts with the names of parameters.

		std::string GetSignature(const Function& function, std::string_view prefix, std::string_view first = {})
		{
			std::string parameters = Join(function.Parameters,
				[](const Variable& parameter) { return parameter.Type.ToText() + " " + std::string(parameter.Name); });
			const std::string_view between = first.empty() || parameters.empty() ? "" : ", ";
			return Fill("$0 $1$2($3$4$5)", {function.Result.ToText(), prefix, function.Name, first, between, parameters});
		}

		std::string GetArguments(const Function& function)
		{
			return Join(function.Parameters, [](const Variable& parameter) { return parameter.Name; });
		}

		/** Generates code that copies the parameters into a struct, passes this struct to `call`, and copies the results out of it. */
		std::string CallWithBlock(const Type& type, const Function& function, std::string_view call)
		{
			if (!HasBlock(function))
			{
				return Fill("\t\t$0nullptr);\n\t\treturn;\n", {call});
			}
			std::string results;
			for (const Variable& parameter : function.Parameters)
			{
				results += IsOut(parameter) ? Fill("\t\t$0 = block_.$0;\n", {parameter.Name}) : "";
			}
			return Fill(R"cpp(
		Reflect_$0::$1 block_{$2};
		$3&block_);
$4		return$5;
)cpp",
				{type.Name, GetBlockName(function), GetArguments(function), call, results,
					function.Result.IsVoid() ? "" : " block_.ReturnValue"});
		}

		/** Returns code that returns a default value, for an event that nobody implements. */
		std::string ReturnNothing(const Function& function)
		{
			return function.Result.IsVoid() ? ""
											: Fill("\t$0 nothing_{};\n\treturn nothing_;\n", {function.Result.ToValueText()});
		}

		void WriteRemoteCall(const Type& type, const Function& function, std::string_view built, SourceFile& file)
		{
			const std::string signature = GetSignature(function, std::string(type.Name) + "::");
			if (!HasBlock(function))
			{
				file.Add(Fill("$0\n{\n\tProcessEvent($1, nullptr);\n}\n\n", {signature, built}));
				return;
			}
			file.Add(Fill(R"cpp(
$0
{
	Reflect_$1::$2 block_{$3};
	ProcessEvent($4, &block_);
}

)cpp",
				{signature, type.Name, GetBlockName(function), GetArguments(function), built}));
		}

		void WriteEvent(const Type& type, const Function& function, std::string_view built, SourceFile& file)
		{
			const std::string self = function.IsConst ? Fill("const_cast<$0*>(this)", {type.Name}) : "this";
			const std::string otherwise = function.IsNativeEvent()
											  ? Fill("\treturn $0_Implementation($1);\n", {function.Name, GetArguments(function)})
											  : ReturnNothing(function);
			file.Add(Fill(R"cpp(
$0$1
{
	if (UFunction* const script_ = GetClass()->FindScriptOverride($2))
	{
$3	}
$4}

)cpp",
				{GetSignature(function, std::string(type.Name) + "::"), function.IsConst ? " const" : "", built,
					CallWithBlock(type, function, self + "->ProcessEvent(script_, "), otherwise}));
		}

		void WriteInterfaceEvent(const Type& type, const Function& function, std::string_view built, SourceFile& file)
		{
			const std::string native = type.NativeHalf();
			const std::string scope = native + "::";
			const std::string_view constness = function.IsConst ? " const" : "";
			const std::string arguments = GetArguments(function);

			file.Add(Fill(
				"$0$1\n{\n\tFailDirectInterfaceCall(\"$2\");\n}\n\n", {GetSignature(function, scope), constness, function.Name}));
			std::string callNative;
			if (function.IsNativeEvent())
			{
				callNative = Fill(R"cpp(
	if (call_.Native)
	{
		return static_cast<$0*>(call_.Native)->$1_Implementation($2);
	}
)cpp",
					{native, function.Name, arguments});
				Function body = function;
				const std::string name = std::string(function.Name) + "_Implementation";
				body.Name = name;
				if (!type.Declares(name))
				{
					file.Add(Fill("$0$1\n{\n$2}\n\n", {GetSignature(body, scope), constness, ReturnNothing(function)}));
				}
			}
			file.Add(Fill(R"cpp(
$0
{
	UObject* const object_ = const_cast<UObject*>(O);
	const FInterfaceCall call_(object_, Reflected_$1, $2, "O->GetClass()->ImplementsInterface($1::StaticClass())");
	if (call_.Script)
	{
$3	}
$4$5
		}

)cpp",
				{GetSignature(function, scope + "Execute_", function.IsConst ? "const UObject* O" : "UObject* O"), type.Name,
					built, CallWithBlock(type, function, "object_->ProcessEvent(call_.Script, "), callNative,
					ReturnNothing(function)}));
		}
	}

	std::string WriteFunctions(const Type& type, SourceFile& file)
	{
		if (type.Functions.empty())
		{
			return "nullptr, nullptr, 0, nullptr";
		}
		std::string table;
		bool hasParameters = false;
		for (const Function& function : type.Functions)
		{
			if (HasBlock(function))
			{
				WriteBlock(function, file);
			}
			std::string entry = function.IsContentEvent() ? "nullptr" : "Call" + std::string(function.Name);
			if (function.HasOwnEntry())
			{
				entry = Fill("$0::exec$1", {type.Name, function.Name});
			}
			else if (!function.IsContentEvent())
			{
				WriteEntry(type, function, file);
			}
			const size_t count = function.Parameters.size() + !function.Result.IsVoid();
			table += Fill("\t\t{\"$0\", $1, $2, $3, $4},\n",
				{function.Name, GetFlags(function), entry, std::to_string(count),
					HasBlock(function) ? Fill("sizeof($0), alignof($0)", {GetBlockName(function)}) : "0, 1"});
			hasParameters |= HasBlock(function);
		}
		if (hasParameters)
		{
			file.Add("\tstatic constexpr FPropertyTable Parameters[] = {\n");
			for (const Function& function : type.Functions)
			{
				WriteParameters(function, file);
			}
			file.Add("\t};\n");
		}
		file.Add(Fill("\tstatic constexpr FFunctionTable Functions[] = {\n$0\t};\n\tstatic inline UFunction* "
					  "Built[UE_ARRAY_COUNT(Functions)];\n",
			{table}));
		return Fill("$0, Functions, UE_ARRAY_COUNT(Functions), Built", {hasParameters ? "Parameters" : "nullptr"});
	}

	void WriteFunctionBodies(const Type& type, SourceFile& file)
	{
		for (size_t index = 0; index < type.Functions.size(); ++index)
		{
			const Function& function = type.Functions[index];
			const bool isEvent = function.IsNativeEvent() || function.IsContentEvent();
			const std::string built = Fill("Reflect_$0::Built[$1]", {type.Name, std::to_string(index)});
			if (function.IsRemote())
			{
				WriteRemoteCall(type, function, built, file);
			}
			else if (isEvent && type.Kind == TypeKind::Interface)
			{
				WriteInterfaceEvent(type, function, built, file);
			}
			else if (isEvent)
			{
				WriteEvent(type, function, built, file);
			}
		}
	}
}
