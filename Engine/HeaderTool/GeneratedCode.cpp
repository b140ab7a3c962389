#include "PropertyTypes.h"
#include "Specifiers.h"
#include "Writer.h"

#include <algorithm>
#include <set>

namespace HeaderTool
{
	namespace
	{
		std::string Quoted(std::string_view text)
		{
			return '"' + std::string(text) + '"';
		}

		std::string Reflected(std::string_view type)
		{
			std::string name = "Reflected_" + std::string(type);
			std::replace(name.begin(), name.end(), ':', '_');
			return name;
		}

		/** Writes the tables and bodies of one type after the other. */
		class CodeWriter
		{
		public:
			CodeWriter(const TypeTable& types, std::string_view library) : Types(types), Library(library) {}

			void Write(const Header& header)
			{
				Current = &header;
				Includes.insert(header.IncludePath);
				for (const Type& type : header.Types)
				{
					switch (type.Kind)
					{
					case TypeKind::Class:
					case TypeKind::Interface:
						WriteClass(type);
						break;
					case TypeKind::Struct:
						WriteStruct(type);
						break;
					case TypeKind::Enum:
						WriteEnum(type);
						break;
					default:
						break;
					}
				}
			}

			std::string Finish() const
			{
				std::string out = "// Written by the header tool.\n";
				for (std::string_view path : Includes)
				{
					out += "#include " + Quoted(path) + "\n";
				}
				out += "#include \"UObject/ReflectionTables.h\"\n\n#pragma clang diagnostic ignored \"-Winvalid-offsetof\"\n\n";
				for (const std::string& declaration : Declarations)
				{
					out += declaration;
				}
				out += "\n" + Code;
				out += "static FReflectedClass* const Classes[] = {" + Classes + "nullptr};\n";
				out += "static FReflectedStruct* const Structs[] = {" + Structs + "nullptr};\n";
				out += "static FReflectedEnum* const Enums[] = {" + Enums + "nullptr};\n";
				out += "static FReflectedTypes Registration(Classes, Structs, Enums);\n";
				return out;
			}

		private:
			std::string Package() const { return Quoted("/Script/" + std::string(Library)); }

			/** Notes that the code names a type: its description has to be declared. */
			void Mention(const PropertyType& type)
			{
				if (type.Detail.compare(0, 11, "&Reflected_") != 0)
				{
					return;
				}
				const std::string_view description = type.Name == "Struct" ? "FReflectedStruct"
													 : type.Name == "Enum" || (type.Name == "Byte" && type.Known)
														 ? "FReflectedEnum"
														 : "FReflectedClass";
				Declarations.insert("extern DLLEXPORT " + std::string(description) + " " + type.Detail.substr(1) + ";\n");
			}

			/** A value of the type is made, copied or hashed here: what its header only declares has to be included. */
			void IncludeDefinition(const TypeName& type)
			{
				const auto& declared = Current->ForwardDeclarations;
				const KnownType* const known = Types.Find(type.Name);
				if (known && std::find(declared.begin(), declared.end(), type.Name) != declared.end())
				{
					Includes.insert(known->IncludePath);
				}
				for (const TypeName& argument : type.Arguments)
				{
					IncludeDefinition(argument);
				}
			}

			/** Writes a line of a property table, and behind it one for each element, key or value that it holds. */
			void WriteProperty(const Variable& variable, std::string_view owner, std::string flags, int bit)
			{
				const PropertyType type = GetPropertyType(variable.Type, Types);
				Mention(type);

				std::string_view name = variable.Name;
				constexpr std::string_view deprecated = "_DEPRECATED";
				if (name.size() > deprecated.size() && name.substr(name.size() - deprecated.size()) == deprecated)
				{
					name.remove_suffix(deprecated.size());
					AddFlag(flags, "CPF_Deprecated");
				}

				const std::string member = std::string(owner) + "::" + std::string(variable.Name);
				const std::string offset = variable.IsBitField
											   ? std::to_string(bit)
											   : "offsetof(" + std::string(owner) + ", " + std::string(variable.Name) + ")";
				Code += "\t\t{" + Quoted(name) + ", " + (flags.empty() ? "CPF_None" : flags) +
						", EPropertyType::" + (variable.IsBitField ? "Bit" : std::string(type.Name)) + ", " + offset + ", " +
						(variable.ArraySize.empty() ? "1" : "sizeof(" + member + ") / sizeof(" + member + "[0])") + ", " +
						(type.Detail.empty() ? "nullptr" : type.Detail);
				if (const Specifier* const notify = Find(variable.Specifiers, "ReplicatedUsing"))
				{
					Code += ", " + Quoted(notify->Value);
				}
				Code += "},\n";

				for (const TypeName* inner : type.Inner)
				{
					const PropertyType element = GetPropertyType(*inner, Types);
					Mention(element);
					if (type.Name != "Array")
					{
						IncludeDefinition(*inner);
					}
					Code += "\t\t{" + Quoted(name) + ", CPF_None, EPropertyType::" + std::string(element.Name) + ", 0, 1, " +
							(element.Detail.empty() ? "nullptr" : element.Detail) + "},\n";
				}
			}

			/** Properties, and for one-bit members the means to find their bits. Gives the fields of the type's table. */
			std::string WriteMembers(const Type& type)
			{
				if (type.Members.empty())
				{
					return "nullptr, 0, nullptr";
				}
				Code += "\tstatic constexpr FPropertyTable Properties[] = {\n";
				std::string bits;
				int numBits = 0;
				for (const Variable& member : type.Members)
				{
					WriteProperty(member, type.Name, JoinFlags("", member.Specifiers, PropertyRules), numBits);
					if (member.IsBitField)
					{
						bits += "\t\tcase " + std::to_string(numBits++) + ": object->" + std::string(member.Name) +
								" = true; break;\n";
					}
				}
				Code += "\t};\n";
				if (bits.empty())
				{
					return "Properties, UE_ARRAY_COUNT(Properties), nullptr";
				}
				Code += "\tstatic void SetBit(void* memory, int32 bit)\n\t{\n\t\tauto* const object = static_cast<" +
						std::string(type.Name) + "*>(memory);\n\t\tswitch (bit)\n\t\t{\n" + bits + "\t\t}\n\t}\n";
				return "Properties, UE_ARRAY_COUNT(Properties), SetBit";
			}

			// Functions.

			static std::string FunctionFlags(const Function& function)
			{
				std::string flags = JoinFlags("", function.Specifiers, FunctionRules);
				if (!function.IsContentEvent() && !function.IsNativeEvent())
				{
					AddFlag(flags, "FUNC_Native");
				}
				AddFlag(flags, function.IsConst ? "FUNC_Const" : "");
				AddFlag(flags, function.IsStatic ? "FUNC_Static" : "");
				AddFlag(flags, function.Access == AccessLevel::Public    ? "FUNC_Public"
							   : function.Access == AccessLevel::Private ? "FUNC_Private"
																		 : "FUNC_Protected");
				return flags;
			}

			static std::string ParameterFlags(const Variable& parameter)
			{
				std::string flags = JoinFlags("CPF_Parm", parameter.Specifiers, ParameterRules);
				if (parameter.Type.IsReference)
				{
					AddFlag(flags, parameter.Type.IsConst && !parameter.Type.Pointers ? "CPF_ConstParm" : "CPF_OutParm");
				}
				return flags;
			}

			static bool IsOut(const Variable& parameter)
			{
				return parameter.Type.IsReference && !(parameter.Type.IsConst && !parameter.Type.Pointers);
			}

			static bool HasBlock(const Function& function) { return !function.Parameters.empty() || !function.Result.IsVoid(); }

			static std::string BlockName(const Function& function) { return std::string(function.Name) + "_Block"; }

			/** The struct that holds a function's parameters and result. Names inside bodies end in '_' to stay clear of parameters. */
			void WriteBlock(const Function& function)
			{
				if (!HasBlock(function))
				{
					return;
				}
				Code += "\tstruct " + BlockName(function) + "\n\t{\n";
				for (const Variable& parameter : function.Parameters)
				{
					IncludeDefinition(parameter.Type);
					Code += "\t\t" + parameter.Type.ToValueText() + " " + std::string(parameter.Name) + ";\n";
				}
				if (!function.Result.IsVoid())
				{
					IncludeDefinition(function.Result);
					Code += "\t\t" + function.Result.ToValueText() + " ReturnValue;\n";
				}
				Code += "\t};\n";
			}

			/** The entry for calls by name: takes the parameters out of their block. */
			void WriteEntry(const Type& type, const Function& function)
			{
				const std::string name(function.Name);
				Code += "\tstatic void Call" + name + "(UObject* object, void* memory)\n\t{\n";
				if (HasBlock(function))
				{
					Code += "\t\tauto& block = *static_cast<" + BlockName(function) + "*>(memory);\n";
				}
				std::string arguments;
				for (const Variable& parameter : function.Parameters)
				{
					arguments += (arguments.empty() ? "" : ", ") + ("block." + std::string(parameter.Name));
				}
				arguments = "(" + arguments + ")";

				std::string target = std::string(type.Name) + "::";
				if (!function.IsStatic)
				{
					target = "self->";
					if (type.Kind == TypeKind::Interface)
					{
						Code += "\t\tauto* const self = Cast<" + type.NativeHalf() +
								">(object);\n\t\tif (!self)\n\t\t{\n\t\t\treturn;\n\t\t}\n";
					}
					else
					{
						Code += "\t\tauto* const self = static_cast<" + std::string(type.Name) + "*>(object);\n";
					}
				}
				if (function.Has("WithValidation"))
				{
					Code += "\t\tif (!self->" + name + "_Validate" + arguments + ")\n\t\t{\n\t\t\tRPC_ValidateFailed(TEXT(\"" +
							name + "_Validate\"));\n\t\t\treturn;\n\t\t}\n";
				}
				const bool hasBody = function.IsRemote() || function.IsNativeEvent();
				Code += "\t\t" + std::string(function.Result.IsVoid() ? "" : "block.ReturnValue = ") + target + name +
						(hasBody ? "_Implementation" : "") + arguments + ";\n\t}\n";
			}

			std::string WriteFunctions(const Type& type)
			{
				if (type.Functions.empty())
				{
					return "nullptr, nullptr, 0";
				}
				bool hasParameters = false;
				for (const Function& function : type.Functions)
				{
					hasParameters |= HasBlock(function);
					WriteBlock(function);
					if (!function.IsContentEvent() && !function.HasOwnEntry())
					{
						WriteEntry(type, function);
					}
				}
				if (hasParameters)
				{
					Code += "\tstatic constexpr FPropertyTable Parameters[] = {\n";
					for (const Function& function : type.Functions)
					{
						WriteParameters(function);
					}
					Code += "\t};\n";
				}
				Code += "\tstatic constexpr FFunctionTable Functions[] = {\n";
				for (const Function& function : type.Functions)
				{
					const std::string name(function.Name);
					const int count = int(function.Parameters.size()) + !function.Result.IsVoid();
					Code += "\t\t{" + Quoted(name) + ", " + FunctionFlags(function) + ", " +
							(function.IsContentEvent()   ? "nullptr"
								: function.HasOwnEntry() ? std::string(type.Name) + "::exec" + name
														 : "Call" + name) +
							", " + std::to_string(count) + ", " +
							(count ? "sizeof(" + BlockName(function) + "), alignof(" + BlockName(function) + ")" : "0, 1") +
							"},\n";
				}
				Code += "\t};\n\tstatic inline UFunction* Built[UE_ARRAY_COUNT(Functions)];\n";
				return std::string(hasParameters ? "Parameters" : "nullptr") + ", Functions, UE_ARRAY_COUNT(Functions), Built";
			}

			void WriteParameters(const Function& function)
			{
				const std::string owner = BlockName(function);
				for (const Variable& parameter : function.Parameters)
				{
					WriteProperty(parameter, owner, ParameterFlags(parameter), 0);
				}
				if (!function.Result.IsVoid())
				{
					Variable result;
					result.Name = "ReturnValue";
					result.Type = function.Result;
					WriteProperty(result, owner, "CPF_Parm | CPF_OutParm | CPF_ReturnParm", 0);
				}
			}

			/** The bodies of functions that the class only declares: events and remote calls. */
			void WriteBodies(const Type& type)
			{
				for (size_t index = 0; index < type.Functions.size(); ++index)
				{
					const Function& function = type.Functions[index];
					const bool isEvent = function.IsNativeEvent() || function.IsContentEvent();
					if (type.Kind == TypeKind::Interface && isEvent)
					{
						WriteInterfaceEvent(type, function, index);
					}
					else if (isEvent || function.IsRemote())
					{
						WriteCall(type, function, index);
					}
				}
			}

			static std::string Parameters(const Function& function, std::string list = {})
			{
				for (const Variable& parameter : function.Parameters)
				{
					list += (list.empty() ? "" : ", ") + parameter.Type.ToText() + " " + std::string(parameter.Name);
				}
				return "(" + list + ")";
			}

			static std::string Arguments(const Function& function)
			{
				std::string list;
				for (const Variable& parameter : function.Parameters)
				{
					list += (list.empty() ? "" : ", ") + std::string(parameter.Name);
				}
				return "(" + list + ")";
			}

			/** Fills a parameter block, has something done with it, and takes results back out of it. */
			std::string WithBlock(const Type& type, const Function& function, const std::string& call, const std::string& indent,
				bool hasResult) const
			{
				if (!HasBlock(function))
				{
					return indent + call + "nullptr);\n" + (hasResult ? indent + "return;\n" : "");
				}
				std::string values;
				for (const Variable& parameter : function.Parameters)
				{
					values += (values.empty() ? "" : ", ") + std::string(parameter.Name);
				}
				std::string code = indent + "Reflect_" + std::string(type.Name) + "::" + BlockName(function) + " block_{" +
								   values + "};\n" + indent + call + "&block_);\n";
				for (const Variable& parameter : function.Parameters)
				{
					if (IsOut(parameter) && hasResult)
					{
						code += indent + std::string(parameter.Name) + " = block_." + std::string(parameter.Name) + ";\n";
					}
				}
				if (hasResult)
				{
					code += indent + "return" + (function.Result.IsVoid() ? "" : " block_.ReturnValue") + ";\n";
				}
				return code;
			}

			/** What an event answers that nobody gave a body. */
			static std::string ReturnNothing(const Function& function)
			{
				return function.Result.IsVoid() ? ""
												: "\t" + function.Result.ToValueText() + " nothing_{};\n\treturn nothing_;\n";
			}

			void WriteCall(const Type& type, const Function& function, size_t index)
			{
				const std::string name(function.Name);
				const std::string built = "Reflect_" + std::string(type.Name) + "::Built[" + std::to_string(index) + "]";
				const std::string self = function.IsConst ? "const_cast<" + std::string(type.Name) + "*>(this)" : "this";
				Code += function.Result.ToText() + " " + std::string(type.Name) + "::" + name + Parameters(function) +
						(function.IsConst ? " const" : "") + "\n{\n";
				if (function.IsRemote())
				{
					Code += WithBlock(type, function, self + "->ProcessEvent(" + built + ", ", "\t", false) + "}\n\n";
					return;
				}
				Code += "\tif (UFunction* const script_ = GetClass()->FindScriptOverride(" + built + "))\n\t{\n" +
						WithBlock(type, function, self + "->ProcessEvent(script_, ", "\t\t", true) + "\t}\n";
				if (function.IsNativeEvent())
				{
					Code += "\t" + std::string(function.Result.IsVoid() ? "" : "return ") + name + "_Implementation" +
							Arguments(function) + ";\n";
				}
				else
				{
					Code += ReturnNothing(function);
				}
				Code += "}\n\n";
			}

			void WriteInterfaceEvent(const Type& type, const Function& function, size_t index)
			{
				const std::string name(function.Name);
				const std::string native = type.NativeHalf();
				const std::string constness = function.IsConst ? " const" : "";

				Code += function.Result.ToText() + " " + native + "::" + name + Parameters(function) + constness +
						"\n{\n\tFailDirectInterfaceCall(\"" + name + "\");\n}\n\n";
				if (function.IsNativeEvent() && !type.Declares(name + "_Implementation"))
				{
					Code += function.Result.ToText() + " " + native + "::" + name + "_Implementation" + Parameters(function) +
							constness + "\n{\n" + ReturnNothing(function) + "}\n\n";
				}

				Code += function.Result.ToText() + " " + native + "::Execute_" + name +
						Parameters(function, std::string(function.IsConst ? "const " : "") + "UObject* O") + "\n{\n";
				Code += "\tUObject* const object_ = const_cast<UObject*>(O);\n\tconst FInterfaceCall call_(object_, " +
						Reflected(type.Name) + ", Reflect_" + std::string(type.Name) + "::Built[" + std::to_string(index) +
						"],\n\t\t\"O->GetClass()->ImplementsInterface(" + std::string(type.Name) + "::StaticClass())\");\n";
				Code += "\tif (call_.Script)\n\t{\n" +
						WithBlock(type, function, "object_->ProcessEvent(call_.Script, ", "\t\t", true) + "\t}\n";
				if (function.IsNativeEvent())
				{
					Code += "\tif (call_.Native)\n\t{\n\t\treturn static_cast<" + native + "*>(call_.Native)->" + name +
							"_Implementation" + Arguments(function) + ";\n\t}\n";
				}
				Code += ReturnNothing(function) + "}\n\n";
			}

			// Types.

			std::string WriteInterfaces(const Type& type)
			{
				std::vector<const KnownType*> interfaces;
				for (std::string_view base : type.OtherBases)
				{
					Types.AddInterfaces(base, interfaces);
				}
				std::string table;
				for (const KnownType* known : interfaces)
				{
					const std::string description = Reflected(known->Name);
					Declarations.insert("extern DLLEXPORT FReflectedClass " + description + ";\n");
					table += "\t\t{&" + description + ", [](void* object) -> void* { return static_cast<I" +
							 std::string(known->Name.substr(1)) + "*>(static_cast<" + std::string(type.Name) +
							 "*>(object)); }},\n";
				}
				if (table.empty())
				{
					return "nullptr, 0";
				}
				Code += "\tstatic constexpr FInterfaceTable Interfaces[] = {\n" + table + "\t};\n";
				return "Interfaces, UE_ARRAY_COUNT(Interfaces)";
			}

			void WriteClass(const Type& type)
			{
				const std::string name(type.Name);
				Code += "struct Reflect_" + name + "\n{\n";
				const bool initializer = Types.GetConstructor(Types.Find(type.Name)) == ConstructorKind::WithInitializer;
				Code += "\tstatic void Construct(const FObjectInitializer& initializer) { ::new (initializer.GetObj()) " + name +
						(initializer ? "(initializer)" : "()") + "; }\n";
				const std::string members = WriteMembers(type);
				const std::string functions = WriteFunctions(type);
				const std::string interfaces = WriteInterfaces(type);

				std::string flags = JoinFlags("CLASS_Native", type.Specifiers, ClassRules);
				AddFlag(flags, type.Kind == TypeKind::Interface ? "CLASS_Abstract | CLASS_Interface" : "");
				const Specifier* const config = Find(type.Specifiers, "Config");
				const Specifier* const within = Find(type.Specifiers, "Within");
				std::string outer = "nullptr";
				if (within)
				{
					for (const char letter : {'U', 'A'})
					{
						if (const KnownType* const known = Types.Find(letter + std::string(within->Value)))
						{
							outer = "&" + Reflected(known->Name);
							Declarations.insert("extern DLLEXPORT FReflectedClass " + Reflected(known->Name) + ";\n");
						}
					}
				}
				Declarations.insert("extern DLLEXPORT FReflectedClass " + Reflected(type.Base) + ";\n");
				Code += "\tstatic constexpr FClassTable Class = {" + Package() + ", " + Quoted(type.ObjectName()) + ", " + flags +
						", sizeof(" + name + "), alignof(" + name + "),\n\t\t&" + Reflected(type.Base) + ", " + outer + ", " +
						(config ? Quoted(config->Value) : "nullptr") + ", Construct, &" + name + "::AddReferencedObjects,\n\t\t" +
						members + ",\n\t\t" + functions + ",\n\t\t" + interfaces + "};\n};\n";
				Code += "constinit FReflectedClass " + Reflected(type.Name) + "{&Reflect_" + name + "::Class};\n\n";
				Classes += "&" + Reflected(type.Name) + ", ";
				WriteBodies(type);
			}

			void WriteStruct(const Type& type)
			{
				const std::string name(type.Name);
				Code += "struct Reflect_" + name + "\n{\n";
				const std::string members = WriteMembers(type);
				std::string super = "nullptr";
				const KnownType* const base = Types.Find(type.Base);
				if (base && base->Kind == TypeKind::Struct)
				{
					super = "&" + Reflected(type.Base);
					Declarations.insert("extern DLLEXPORT FReflectedStruct " + Reflected(type.Base) + ";\n");
				}
				Code += "\tstatic constexpr FStructTable Struct = {" + Package() + ", " + Quoted(type.ObjectName()) + ", " +
						super + ", &TStructOps<" + name + ">::Ops,\n\t\t" + members + "};\n};\n";
				Code += "constinit FReflectedStruct " + Reflected(type.Name) + "{&Reflect_" + name + "::Struct};\n";
				Code += "\n";
				Structs += "&" + Reflected(type.Name) + ", ";
			}

			void WriteEnum(const Type& type)
			{
				const std::string name(type.Name);
				const std::string description = Reflected(type.Name);
				Code += "static constexpr FEnumeratorTable Enumerators_" + description + "[] = {\n";
				for (const Enumerator& enumerator : type.Enumerators)
				{
					Code += "\t{" + Quoted(enumerator.Name) + ", " + Quoted(enumerator.DisplayName) + ", int64(" + name +
							"::" + std::string(enumerator.Name) + ")},\n";
				}
				const bool hasPrefix = type.IsScoped || name.find("::") != name.npos;
				Code += "};\nstatic constexpr FEnumTable Table_" + description + " = {" + Package() + ", " +
						Quoted(type.ObjectName()) + ", " + Quoted(std::string(type.ObjectName()) + "_MAX") + ", " +
						(hasPrefix ? "true" : "false") + ", sizeof(" + name + "), std::is_signed_v<std::underlying_type_t<" +
						name + ">>,\n\tEnumerators_" + description + ", UE_ARRAY_COUNT(Enumerators_" + description + ")};\n";
				Code += "constinit FReflectedEnum " + description + "{&Table_" + description +
						"};\ntemplate <>\nstruct TReflectedEnum<" + name + ">\n{\n\tstatic UEnum* Get() { return " + description +
						".Get(); }\n};\ntemplate DLLEXPORT UEnum* StaticEnum<" + name + ">();\n\n";
				Enums += "&" + description + ", ";
			}

			const TypeTable& Types;
			std::string_view Library;
			const Header* Current = nullptr;
			std::set<std::string_view> Includes;
			std::set<std::string> Declarations;
			std::string Code;
			std::string Classes;
			std::string Structs;
			std::string Enums;
		};
	}

	std::string WriteGeneratedCode(const std::vector<const Header*>& headers, std::string_view library, const TypeTable& types)
	{
		CodeWriter writer(types, library);
		for (const Header* header : headers)
		{
			writer.Write(*header);
		}
		return writer.Finish();
	}
}
