#include "Check.h"

#include "PropertyTypes.h"
#include "Specifiers.h"
#include "Templates.h"

#include <algorithm>
#include <set>

namespace HeaderTool
{
	namespace
	{
		class Checker
		{
		public:
			Checker(const Header& header, const TypeTable& types, Problems& problems)
				: File(header.Path), Types(types), Found(problems)
			{
			}

			void CheckType(const Type& type)
			{
				switch (type.Kind)
				{
				case TypeKind::Class:
				case TypeKind::Interface:
					CheckClass(type);
					break;
				case TypeKind::Struct:
					CheckStruct(type);
					break;
				case TypeKind::Enum:
					CheckSpecifiers(type.Specifiers, EnumRules, "UENUM", File, Found);
					break;
				default:
					break;
				}
			}

		private:
			void Report(int line, std::string text) { Found.push_back({File, line, std::move(text)}); }

			void CheckClass(const Type& type)
			{
				const std::string name(type.Name);
				const KnownType* const known = Types.Find(type.Name);
				const KnownType* const base = Types.Find(type.Base);
				CheckSpecifiers(type.Specifiers, ClassRules, type.Kind == TypeKind::Class ? "UCLASS" : "UINTERFACE", File, Found);

				const std::string_view wanted = type.Kind == TypeKind::Class ? "UCLASS" : "UINTERFACE";
				const bool isRoot = type.Kind == TypeKind::Interface && type.Base == "UInterface";
				if (type.Base.empty())
				{
					Report(type.Line, name + " has no base class; derive it from UObject or a class below it");
				}
				else if (!base)
				{
					Found.push_back({File, type.Line,
						Fill("$0 derives from $1, which is no $2$3",
							{name, type.Base, wanted, Suggest(type.Base, Types.GetNames())}),
						std::string(type.Base)});
				}
				else if (!isRoot && base->Kind != type.Kind)
				{
					Report(type.Line, Fill("$0 derives from $1, which is no $2", {name, type.Base, wanted}));
				}
				// If a parent class is unknown, IsChildOf returns false, and the prefix letter is not checked.
				if (Types.IsChildOf(known, "UObject"))
				{
					CheckLetter(type, Types.IsChildOf(known, "AActor") ? 'A' : 'U');
				}
				if (type.Kind == TypeKind::Interface && !type.InterfaceBodyLine)
				{
					Report(type.Line,
						name + " has no native half; write class " + type.NativeHalf() + " with a GENERATED_BODY() below it");
				}
				CheckMembers(type, "UCLASS");
				CheckFunctions(type, *known);
			}

			/** Checks the prefix letter and the capital after it, as in "AQPBuilding", "UQPItem" and "FQPStack". */
			void CheckLetter(const Type& type, char letter)
			{
				const std::string name(type.Name);
				const auto isCapital = [&](size_t at)
				{ return at < name.size() && std::isupper(static_cast<unsigned char>(name[at])); };
				if (name[0] == letter && isCapital(1))
				{
					return;
				}
				const bool hasLetter = isCapital(1) && std::string_view("AUFS").find(name[0]) != std::string_view::npos;
				const std::string kind = letter == 'A' ? "an actor class" : letter == 'U' ? "an object class" : "a struct";
				Report(
					type.Line, "the name of " + kind + " begins with " + letter + "; write " + letter + name.substr(hasLetter));
			}

			/** Returns true if `type` contains a member of the type `wanted`, directly or inside other structs. */
			bool HoldsItself(const Type& type, const Type& wanted, int depth) const
			{
				const auto leads = [&](const TypeName& name, const auto& again) -> bool
				{
					const KnownType* const known = name.Pointers ? nullptr : Types.Find(name.Name);
					if (known && known->Kind == TypeKind::Struct && known->Declaration)
					{
						return known->Declaration == &wanted ||
							   (depth < 16 && HoldsItself(*known->Declaration, wanted, depth + 1));
					}
					return std::any_of(name.Arguments.begin(), name.Arguments.end(),
						[&](const TypeName& argument) { return again(argument, again); });
				};
				return std::any_of(
					type.Members.begin(), type.Members.end(), [&](const Variable& member) { return leads(member.Type, leads); });
			}

			void CheckStruct(const Type& type)
			{
				const std::string name(type.Name);
				CheckSpecifiers(type.Specifiers, StructRules, "USTRUCT", File, Found);
				CheckLetter(type, 'F');
				if (HoldsItself(type, type, 0))
				{
					Report(type.Line, name + " holds values of its own type; put them into objects");
				}
				const KnownType* const base = Types.Find(type.Base);
				if (base && base->Kind != TypeKind::Struct)
				{
					Report(type.Line,
						name + " derives from " + std::string(type.Base) + ", which is no struct; write UCLASS or drop the base");
				}
				for (const Function& function : type.Functions)
				{
					Report(
						function.Line, "structs have no reflected functions; drop UFUNCTION from " + std::string(function.Name));
				}
				CheckMembers(type, "USTRUCT");
			}

			void CheckMembers(const Type& type, std::string_view mark)
			{
				std::set<std::string_view> names;
				for (const Variable& member : type.Members)
				{
					const std::string name(member.Name);
					CheckSpecifiers(member.Specifiers, PropertyRules, "UPROPERTY", File, Found);
					CheckPropertyType(member);
					if (member.Type.IsConst && !member.Type.Pointers)
					{
						Report(member.Line, "defaults, saves and settings write into " + name + "; drop 'const'");
					}
					if (!names.insert(member.Name).second)
					{
						Report(member.Line, std::string(type.Name) + " already has a member " + name + "; choose another name");
					}

					const Specifier* const notify = Find(member.Specifiers, "ReplicatedUsing");
					if (!notify && !Find(member.Specifiers, "Replicated"))
					{
						continue;
					}
					if (mark == "USTRUCT")
					{
						Report(member.Line, "members of structs travel with their struct; drop 'Replicated' from " + name);
					}
					else if (member.Type.Name == "TMap" || member.Type.Name == "TSet")
					{
						Report(member.Line, "maps and sets are not replicated; write a TArray for " + name);
					}
					else if (notify && !Types.HasFunction(Types.Find(type.Name), notify->Value))
					{
						Report(notify->Line, std::string(type.Name) + " has no reflected function " + std::string(notify->Value) +
												 "; write UFUNCTION() void " + std::string(notify->Value) + "();");
					}
				}
			}

			void CheckPropertyType(const Variable& variable)
			{
				try
				{
					const PropertyType type = GetPropertyType(variable.Type, Types);
					if (variable.IsBitField && type.Name != "Bool" && type.Name != "Byte" && type.Name != "UInt32")
					{
						Report(variable.Line, "a reflected bit field is written 'uint8 " + std::string(variable.Name) + " : 1'");
					}
				}
				catch (const NotReflected& reason)
				{
					Found.push_back({File, variable.Line, std::string(variable.Name) + ": " + reason.Text, reason.Unknown});
				}
			}

			void CheckFunctions(const Type& type, const KnownType& known)
			{
				std::set<std::string_view> names;
				for (const Function& function : type.Functions)
				{
					const std::string name(function.Name);
					CheckSpecifiers(function.Specifiers, FunctionRules, "UFUNCTION", File, Found);
					if (!names.insert(function.Name).second)
					{
						Report(function.Line,
							std::string(type.Name) + " already has a reflected function " + name + "; choose another name");
					}
					for (const Variable& parameter : function.Parameters)
					{
						CheckSpecifiers(parameter.Specifiers, ParameterRules, "UPARAM", File, Found);
						CheckPropertyType(parameter);
					}
					if (!function.Result.IsVoid())
					{
						Variable result;
						result.Line = function.Line;
						result.Name = function.Name;
						result.Type = function.Result;
						CheckPropertyType(result);
					}
					CheckCallBody(type, function, Types.Find(known.Base));
				}
			}

			/** Reports errors in the declarations of events and remote calls. This tool generates the bodies of these functions. */
			void CheckCallBody(const Type& type, const Function& function, const KnownType* parent)
			{
				const std::string name(function.Name);
				const bool isRemote = function.IsRemote();
				const bool isEvent = function.IsNativeEvent() || function.IsContentEvent();
				const bool isReliable = function.Has("Reliable");
				const bool isUnreliable = function.Has("Unreliable");
				if (!isRemote && (isReliable || isUnreliable || function.Has("WithValidation")))
				{
					Report(function.Line, name + " is no remote call; add Server, Client or NetMulticast");
				}
				if (isRemote && isReliable == isUnreliable)
				{
					Report(function.Line, name + " has to be either Reliable or Unreliable");
				}
				if (isRemote && !function.Result.IsVoid())
				{
					Report(function.Line,
						name + " runs on another machine and cannot return a value; make it void and answer with a call back");
				}
				if (isRemote && (function.IsStatic || type.Kind == TypeKind::Interface))
				{
					Report(function.Line, name + " needs an object that both machines know; make it a plain member of a class");
				}
				if (isRemote && isEvent)
				{
					Report(function.Line, name + " cannot be both a remote call and an event; have its body call an event");
				}
				if (function.HasOwnEntry() && !type.Declares("exec" + name))
				{
					Report(function.Line,
						name + " brings its own entry; declare static void exec" + name + "(UObject* object, void* parameters);");
				}
				if (!isRemote && !isEvent)
				{
					return;
				}

				if (isEvent && function.Result.IsReference)
				{
					Report(function.Line, name + " may be answered by content, which has nothing to refer to; return a value");
				}
				const std::string body = function.IsContentEvent() ? "content" : name + "_Implementation";
				if (function.HasBody)
				{
					Report(function.Line, "the body of " + name + " belongs into " + body + "; end the declaration with ';'");
				}
				if (function.IsVirtual && !isRemote)
				{
					Report(function.Line, name + " is an event and not virtual itself; drop 'virtual'" +
											  (function.IsNativeEvent() ? " and override " + body : ""));
				}
				if (Types.HasFunction(parent, function.Name))
				{
					Report(function.Line,
						name + " is already declared by a parent; override " + name + "_Implementation without UFUNCTION");
				}
			}

			const std::string& File;
			const TypeTable& Types;
			Problems& Found;
		};
	}

	void Check(const Header& header, const TypeTable& types, Problems& problems)
	{
		Checker checker(header, types, problems);
		for (const Type& type : header.Types)
		{
			checker.CheckType(type);
		}
	}
}
