#include "PropertyTypes.h"
#include "Templates.h"
#include "Writer.h"

#include <algorithm>

namespace HeaderTool
{
	namespace
	{
		std::string ToIdentifier(std::string_view text)
		{
			std::string identifier(text);
			std::replace_if(
				identifier.begin(), identifier.end(), [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); }, '_');
			return identifier;
		}

		std::string GetParameters(const Function& function)
		{
			return Join(function.Parameters,
				[](const Variable& parameter) { return parameter.Type.ToText() + " " + std::string(parameter.Name); });
		}

		/** Declares functions such as Jump_Implementation and Jump_Validate for Jump, unless the class declares them itself. */
		std::string DeclareBodies(const Type& type)
		{
			std::string body;
			for (const Function& function : type.Functions)
			{
				const std::string name(function.Name);
				const std::string parameters = "(" + GetParameters(function) + ")" + (function.IsConst ? " const" : "");
				if ((function.IsRemote() || function.IsNativeEvent()) && !type.Declares(name + "_Implementation"))
				{
					body += Fill("virtual $0 $1_Implementation$2;\n", {function.Result.ToText(), name, parameters});
				}
				if (function.Has("WithValidation") && !type.Declares(name + "_Validate"))
				{
					body += Fill("virtual bool $0_Validate$1;\n", {name, parameters});
				}
			}
			return body;
		}

		/** Generates an enum with the network index of each replicated member. The indices continue those of the parent class. */
		std::string NumberReplicatedMembers(const Type& type)
		{
			std::string fields;
			for (const Variable& member : type.Members)
			{
				if (!Find(member.Specifiers, "Replicated") && !Find(member.Specifiers, "ReplicatedUsing"))
				{
					continue;
				}
				const std::string_view first = fields.empty() ? " = int32(Super::ENetFields_Private::NETFIELD_REP_END)" : "";
				fields += Fill("$0$1, ", {member.Name, first});
				if (!member.ArraySize.empty())
				{
					fields += Fill("$0_LAST = $0 + ($1) - 1, ", {member.Name, member.ArraySize});
				}
			}
			if (fields.empty())
			{
				return {};
			}
			return Fill("enum class ENetFields_Private : int32 { $0NETFIELD_REP_END };\n$1",
				{fields, type.Declares("GetLifetimeReplicatedProps")
							 ? ""
							 : "void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const;\n"});
		}

		bool IsInterfaceName(std::string_view name)
		{
			return name.size() > 1 && name[0] == 'I' && std::isupper(static_cast<unsigned char>(name[1]));
		}

		std::string GetStructBody(const Type& type)
		{
			return Fill("friend struct Reflect_$0;\n$1static UScriptStruct* StaticStruct() { return Reflected_$0.Get(); }\n",
				{type.Name, type.Base.empty() ? "" : Fill("using Super = $0;\n", {type.Base})});
		}

		std::string GetClassBody(const Type& type)
		{
			std::string body = Fill(R"cpp(
friend struct Reflect_$0;
public:
using Super = $1;
using ThisClass = $0;
static UClass* StaticClass() { return Reflected_$0.Get(); }
)cpp",
				{type.Name, type.Base});
			body += type.Constructor == ConstructorKind::None ? "using Super::Super;\n" : "";
			if (std::any_of(type.OtherBases.begin(), type.OtherBases.end(), IsInterfaceName))
			{
				body += Fill("UObject* _getUObject() const { return const_cast<$0*>(this); }\n", {type.Name});
			}
			body += NumberReplicatedMembers(type);
			body += type.Kind == TypeKind::Class ? DeclareBodies(type) : "";
			return body + "private:\n";
		}

		/** Returns the content of GENERATED_BODY() for the native class of an interface, for example IFoo for the interface UFoo. */
		std::string GetNativeHalfBody(const Type& type)
		{
			const std::string name = type.NativeHalf();
			std::string body = "protected:\n";
			body += type.Declares("~" + name) ? "" : Fill("virtual ~$0() = default;\n", {name});
			body += Fill(R"cpp(
public:
using UClassType = $0;
using ThisClass = $1;
virtual UObject* _getUObject() const { return nullptr; }
)cpp",
				{type.Name, name});
			for (const Function& function : type.Functions)
			{
				if (function.IsNativeEvent() || function.IsContentEvent())
				{
					const std::string parameters = GetParameters(function);
					body += Fill("static $0 Execute_$1($2UObject* O$3$4);\n",
						{function.Result.ToText(), function.Name, function.IsConst ? "const " : "",
							parameters.empty() ? "" : ", ", parameters});
				}
			}
			return body + DeclareBodies(type) + "private:\n";
		}

		/** Defines the macro to which GENERATED_BODY() expands in the given line of the file. */
		std::string DefineBody(const std::string& file, int line, const std::string& body)
		{
			std::string lines;
			for (char c : body.substr(0, body.size() - 1))
			{
				lines += c == '\n' ? " \\\n\t" : std::string(1, c);
			}
			return Fill("#define GENERATED_BODY_$0_$1 \\\n\t$2\n\n", {file, std::to_string(line), lines});
		}

		/** Returns forward declarations of the classes in the signatures of generated functions. */
		std::string DeclareClassesOfFunctions(const Header& header)
		{
			std::set<std::string_view> classes;
			for (const Type& type : header.Types)
			{
				for (const Function& function : type.Functions)
				{
					if (function.IsRemote() || function.IsNativeEvent() || function.IsContentEvent())
					{
						CollectClasses(function.Result, classes);
						for (const Variable& parameter : function.Parameters)
						{
							CollectClasses(parameter.Type, classes);
						}
					}
				}
			}
			std::string declarations;
			for (std::string_view name : classes)
			{
				declarations += Fill("class $0;\n", {name});
			}
			return declarations;
		}

		/**
		 * Generates the declaration of a type's reflection data. Also declares the class, because a delegate may use it before its
		 * definition.
		 */
		std::string DeclareType(const Type& type)
		{
			switch (type.Kind)
			{
			case TypeKind::Class:
			case TypeKind::Interface:
				return Fill("class $0;\nextern DLLEXPORT FReflectedClass Reflected_$0;\n", {type.Name});
			case TypeKind::Struct:
				return Fill("extern DLLEXPORT FReflectedStruct Reflected_$0;\n", {type.Name});
			default:
				return {};
			}
		}
	}

	std::string WriteGeneratedHeader(const Header& header, std::string_view library)
	{
		const std::string file = ToIdentifier(std::string(library) + "_" + header.IncludePath);
		std::string out = Fill(R"cpp(
// Written by the header tool from $0.
#pragma once
#pragma GCC system_header
#include "UObject/ObjectMacros.h"
#include "UObject/Reflected.h"

#undef REFLECTED_FILE
#define REFLECTED_FILE $1

$2)cpp",
			{header.IncludePath, file, DeclareClassesOfFunctions(header)});

		for (const Type& type : header.Types)
		{
			out += DeclareType(type);
			if (type.IsDescription && type.Kind == TypeKind::Struct)
			{
				out += Fill("template <>\nstruct TBaseStructure<$0>\n{\n\tstatic UScriptStruct* Get() { return "
							"Reflected_$0.Get(); }\n};\n",
					{type.Name});
			}
			if (type.BodyLine)
			{
				out += DefineBody(file, type.BodyLine, type.Kind == TypeKind::Struct ? GetStructBody(type) : GetClassBody(type));
			}
			if (type.InterfaceBodyLine)
			{
				out += DefineBody(file, type.InterfaceBodyLine, GetNativeHalfBody(type));
			}
		}
		return out;
	}
}
