#include "SourceFile.h"
#include "Specifiers.h"
#include "Templates.h"
#include "Writer.h"

#include <algorithm>

namespace HeaderTool
{
	void SourceFile::Begin(const Header& header)
	{
		Current = &header;
		Includes.insert(header.IncludePath);
	}

	std::string SourceFile::Mention(const KnownType& type)
	{
		const std::string_view description = type.Kind == TypeKind::Struct ? "FReflectedStruct"
											 : type.Kind == TypeKind::Enum ? "FReflectedEnum"
																		   : "FReflectedClass";
		std::string name = "Reflected_" + std::string(type.Name);
		std::replace(name.begin(), name.end(), ':', '_');
		Declarations.insert(Fill("extern DLLEXPORT $0 $1;\n", {description, name}));
		return name;
	}

	void SourceFile::IncludeDefinition(const TypeName& type)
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

	std::string SourceFile::Finish() const
	{
		// Newer compilers do not count offsetof as a use. The setting has to precede the headers with the fields.
		std::string out = "// Written by the header tool.\n#pragma clang diagnostic ignored \"-Wunused-private-field\"\n";
		for (std::string_view path : Includes)
		{
			out += Fill("#include \"$0\"\n", {path});
		}
		out += "#include \"UObject/ReflectionTables.h\"\n\n#pragma clang diagnostic ignored \"-Winvalid-offsetof\"\n\n";
		for (const std::string& declaration : Declarations)
		{
			out += declaration;
		}
		return out + "\n" + Code;
	}

	namespace
	{
		/** Writes a table of all inherited interfaces, with functions that convert an object pointer to an interface pointer. */
		std::string WriteInterfaces(const Type& type, SourceFile& file)
		{
			std::vector<const KnownType*> interfaces;
			for (std::string_view base : type.OtherBases)
			{
				file.Types.AddInterfaces(base, interfaces);
			}
			if (interfaces.empty())
			{
				return "nullptr, 0";
			}
			file.Add("\tstatic constexpr FInterfaceTable Interfaces[] = {\n");
			for (const KnownType* known : interfaces)
			{
				file.Add(Fill("\t\t{&$0, [](void* object) -> void* { return static_cast<I$1*>(static_cast<$2*>(object)); }},\n",
					{file.Mention(*known), known->Name.substr(1), type.Name}));
			}
			file.Add("\t};\n");
			return "Interfaces, UE_ARRAY_COUNT(Interfaces)";
		}

		/** Returns a C++ expression for the specifier `Within = Foo`: a pointer to the class UFoo or AFoo, or nullptr. */
		std::string GetWithin(const Type& type, SourceFile& file)
		{
			const Specifier* const within = Find(type.Specifiers, "Within");
			for (const char* letter : {"U", "A"})
			{
				const KnownType* const known = within ? file.Types.Find(letter + std::string(within->Value)) : nullptr;
				if (known)
				{
					return "&" + file.Mention(*known);
				}
			}
			return "nullptr";
		}

		std::string WriteClass(const Type& type, SourceFile& file)
		{
			const KnownType& known = *file.Types.Find(type.Name);
			const bool initializer = file.Types.GetConstructor(&known) == ConstructorKind::WithInitializer;
			file.Add(Fill(R"cpp(
struct Reflect_$0
{
	static void Construct(const FObjectInitializer& initializer) { ::new (initializer.GetObj()) $0($1); }
)cpp",
				{type.Name, initializer ? "initializer" : ""}));
			const std::string members = WriteMembers(type, file);
			const std::string functions = WriteFunctions(type, file);
			const std::string interfaces = WriteInterfaces(type, file);

			std::string flags = JoinFlags("CLASS_Native", type.Specifiers, ClassRules);
			AddFlag(flags, type.Kind == TypeKind::Interface ? "CLASS_Abstract | CLASS_Interface" : "");
			const Specifier* const config = Find(type.Specifiers, "Config");
			const std::string name = file.Mention(known);
			file.Add(Fill(R"cpp(
	static constexpr FClassTable Class = {"/Script/$0", "$1", $2, sizeof($3), alignof($3),
		&$4, $5, $6, Construct, &$3::AddReferencedObjects,
)cpp",
				{file.Library, type.ObjectName(), flags, type.Name, file.Mention(*file.Types.Find(type.Base)),
					GetWithin(type, file), config ? Quoted(config->Value) : "nullptr"}));
			file.Add(Fill("\t\t$0,\n\t\t$1,\n\t\t$2};\n};\nconstinit FReflectedClass $3{&Reflect_$4::Class};\n\n",
				{members, functions, interfaces, name, type.Name}));
			WriteFunctionBodies(type, file);
			return name;
		}

		std::string WriteStruct(const Type& type, SourceFile& file)
		{
			file.Add(Fill("struct Reflect_$0\n{\n", {type.Name}));
			const std::string members = WriteMembers(type, file);
			const KnownType* const base = file.Types.Find(type.Base);
			const std::string super = base && base->Kind == TypeKind::Struct ? "&" + file.Mention(*base) : "nullptr";
			const std::string name = file.Mention(*file.Types.Find(type.Name));
			file.Add(Fill(R"cpp(
	static constexpr FStructTable Struct = {"/Script/$0", "$1", $2, &TStructOps<$3>::Ops,
		$4};
};
constinit FReflectedStruct $5{&Reflect_$3::Struct};

)cpp",
				{file.Library, type.ObjectName(), super, type.Name, members, name}));
			return name;
		}

		std::string WriteEnum(const Type& type, SourceFile& file)
		{
			const std::string name = file.Mention(*file.Types.Find(type.Name));
			std::string enumerators;
			for (const Enumerator& enumerator : type.Enumerators)
			{
				enumerators += Fill("\t{\"$0\", \"$1\", int64($2::$0)},\n", {enumerator.Name, enumerator.DisplayName, type.Name});
			}
			const bool hasPrefix = type.IsScoped || type.Name.find("::") != type.Name.npos;
			file.Add(Fill(R"cpp(
static constexpr FEnumeratorTable Enumerators_$0[] = {
$1};
static constexpr FEnumTable Table_$0 = {"/Script/$2", "$3", "$3_MAX", $4, sizeof($5), std::is_signed_v<std::underlying_type_t<$5>>,
	Enumerators_$0, UE_ARRAY_COUNT(Enumerators_$0)};
constinit FReflectedEnum $0{&Table_$0};
template <>
struct TReflectedEnum<$5>
{
	static UEnum* Get() { return $0.Get(); }
};
template DLLEXPORT UEnum* StaticEnum<$5>();

)cpp",
				{name, enumerators, file.Library, type.ObjectName(), hasPrefix ? "true" : "false", type.Name}));
			return name;
		}
	}

	std::string WriteGeneratedCode(const std::vector<const Header*>& headers, std::string_view library, const TypeTable& types)
	{
		SourceFile file(types, library);
		std::string classes, structs, enums;
		for (const Header* header : headers)
		{
			file.Begin(*header);
			for (const Type& type : header->Types)
			{
				if (type.Kind == TypeKind::Class || type.Kind == TypeKind::Interface)
				{
					classes += "&" + WriteClass(type, file) + ", ";
				}
				else if (type.Kind == TypeKind::Struct)
				{
					structs += "&" + WriteStruct(type, file) + ", ";
				}
				else if (type.Kind == TypeKind::Enum)
				{
					enums += "&" + WriteEnum(type, file) + ", ";
				}
			}
		}
		file.Add(Fill(R"cpp(
static FReflectedClass* const Classes[] = {$0nullptr};
static FReflectedStruct* const Structs[] = {$1nullptr};
static FReflectedEnum* const Enums[] = {$2nullptr};
static FReflectedTypes Registration(Classes, Structs, Enums);
)cpp",
			{classes, structs, enums}));
		return file.Finish();
	}
}
