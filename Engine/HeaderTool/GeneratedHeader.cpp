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

		/** "const FString& Name, int32 Count" */
		std::string ParameterList(const Function& function)
		{
			std::string list;
			for (const Variable& parameter : function.Parameters)
			{
				list += list.empty() ? "" : ", ";
				list += parameter.Type.ToText() + " " + std::string(parameter.Name);
			}
			return list;
		}

		class BodyWriter
		{
		public:
			explicit BodyWriter(std::string& out) : Out(out) {}

			void WriteBody(const Type& type, int line, const std::string& file)
			{
				Begin(file, line);
				if (type.Kind == TypeKind::Struct)
				{
					WriteStruct(type);
				}
				else
				{
					WriteClass(type);
				}
				End();
			}

			void WriteNativeHalf(const Type& type, const std::string& file)
			{
				const std::string name = type.NativeHalf();
				Begin(file, type.InterfaceBodyLine);
				Add("protected:");
				if (!type.Declares("~" + name))
				{
					Add("virtual ~" + name + "() = default;");
				}
				Add("public:");
				Add("using UClassType = " + std::string(type.Name) + ";");
				Add("using ThisClass = " + name + ";");
				Add("virtual UObject* _getUObject() const { return nullptr; }");
				for (const Function& function : type.Functions)
				{
					if (function.IsNativeEvent() || function.IsContentEvent())
					{
						const std::string parameters = ParameterList(function);
						Add("static " + function.Result.ToText() + " Execute_" + std::string(function.Name) + "(" +
							(function.IsConst ? "const " : "") + "UObject* O" + (parameters.empty() ? "" : ", ") + parameters +
							");");
					}
				}
				WriteBodies(type);
				Add("private:");
				End();
			}

		private:
			void Begin(const std::string& file, int line)
			{
				Out += "#define GENERATED_BODY_" + file + "_" + std::to_string(line);
			}
			void Add(const std::string& text) { Out += " \\\n\t" + text; }
			void End() { Out += "\n\n"; }

			void WriteStruct(const Type& type)
			{
				const std::string name(type.Name);
				Add("friend struct Reflect_" + name + ";");
				if (!type.Base.empty())
				{
					Add("using Super = " + std::string(type.Base) + ";");
				}
				Add("static UScriptStruct* StaticStruct() { return Reflected_" + name + ".Get(); }");
			}

			void WriteClass(const Type& type)
			{
				const std::string name(type.Name);
				Add("friend struct Reflect_" + name + ";");
				Add("public:");
				Add("using Super = " + std::string(type.Base) + ";");
				Add("using ThisClass = " + name + ";");
				if (type.Constructor == ConstructorKind::None)
				{
					Add("using Super::Super;");
				}
				Add("static UClass* StaticClass() { return Reflected_" + name + ".Get(); }");
				const bool implements = std::any_of(type.OtherBases.begin(), type.OtherBases.end(),
					[](std::string_view base)
					{ return base.size() > 1 && base[0] == 'I' && std::isupper(static_cast<unsigned char>(base[1])); });
				if (implements)
				{
					Add("UObject* _getUObject() const { return const_cast<" + name + "*>(this); }");
				}
				WriteReplicatedMembers(type);
				if (type.Kind == TypeKind::Class)
				{
					WriteBodies(type);
				}
				Add("private:");
			}

			/** The indices by which the network knows replicated members, those of the parents first. */
			void WriteReplicatedMembers(const Type& type)
			{
				std::string fields;
				for (const Variable& member : type.Members)
				{
					if (!Find(member.Specifiers, "Replicated") && !Find(member.Specifiers, "ReplicatedUsing"))
					{
						continue;
					}
					const std::string name(member.Name);
					fields += name + (fields.empty() ? " = int32(Super::ENetFields_Private::NETFIELD_REP_END), " : ", ");
					if (!member.ArraySize.empty())
					{
						fields += name + "_LAST = " + name + " + (" + std::string(member.ArraySize) + ") - 1, ";
					}
				}
				if (fields.empty())
				{
					return;
				}
				Add("enum class ENetFields_Private : int32 { " + fields + "NETFIELD_REP_END };");
				if (!type.Declares("GetLifetimeReplicatedProps"))
				{
					Add("void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const;");
				}
			}

			/** Declares F_Implementation and F_Validate where the class does not do so itself. */
			void WriteBodies(const Type& type)
			{
				for (const Function& function : type.Functions)
				{
					const std::string name(function.Name);
					const std::string parameters = "(" + ParameterList(function) + ")" + (function.IsConst ? " const" : "");
					if ((function.IsRemote() || function.IsNativeEvent()) && !type.Declares(name + "_Implementation"))
					{
						Add("virtual " + function.Result.ToText() + " " + name + "_Implementation" + parameters + ";");
					}
					if (function.Has("WithValidation") && !type.Declares(name + "_Validate"))
					{
						Add("virtual bool " + name + "_Validate" + parameters + ";");
					}
				}
			}

			std::string& Out;
		};

		/** Names the type too: delegates above a class mention it in their parameters. */
		std::string DeclareType(const Type& type)
		{
			const std::string name(type.Name);
			switch (type.Kind)
			{
			case TypeKind::Class:
			case TypeKind::Interface:
				return "class " + name + ";\nextern DLLEXPORT FReflectedClass Reflected_" + name + ";\n";
			case TypeKind::Struct:
				return "extern DLLEXPORT FReflectedStruct Reflected_" + name + ";\n";
			case TypeKind::Enum:
				return "extern DLLEXPORT FReflectedEnum Reflected_" + ToIdentifier(name) + ";\n";
			default:
				return {};
			}
		}
	}

	std::string WriteGeneratedHeader(const Header& header, std::string_view library)
	{
		const std::string file = ToIdentifier(std::string(library) + "_" + header.IncludePath);
		std::string out = "// Written by the header tool from " + header.IncludePath +
						  ".\n#pragma once\n#pragma GCC system_header\n" +
						  "#include \"UObject/ObjectMacros.h\"\n#include \"UObject/Reflected.h\"\n\n#undef "
						  "REFLECTED_FILE\n#define REFLECTED_FILE " +
						  file + "\n\n";

		BodyWriter writer(out);
		for (const Type& type : header.Types)
		{
			out += DeclareType(type);
			if (type.IsDescription)
			{
				const std::string name(type.Name);
				out += "template <>\nstruct TBaseStructure<" + name + ">\n{\n\tstatic UScriptStruct* Get() { return Reflected_" +
					   name + ".Get(); }\n};\n";
			}
			if (type.BodyLine)
			{
				writer.WriteBody(type, type.BodyLine, file);
			}
			if (type.InterfaceBodyLine)
			{
				writer.WriteNativeHalf(type, file);
			}
		}
		return out;
	}
}
