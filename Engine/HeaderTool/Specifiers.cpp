#include "Specifiers.h"

#include <strings.h>

namespace HeaderTool
{
	const SpecifierRules ClassRules = {
		{"Abstract", "CLASS_Abstract"},
		{"AdvancedClassDisplay", ""},
		{"AutoCollapseCategories", "", true},
		{"AutoExpandCategories", "", true},
		{"Blueprintable", "CLASS_Blueprintable"},
		{"BlueprintType", ""},
		{"ClassGroup", "", true},
		{"CollapseCategories", ""},
		{"Config", "CLASS_Config", true},
		{"Const", "CLASS_Const"},
		{"DefaultConfig", "CLASS_DefaultConfig"},
		{"DefaultToInstanced", "CLASS_DefaultToInstanced"},
		{"Deprecated", "CLASS_Deprecated"},
		{"DontAutoCollapseCategories", "", true},
		{"DontCollapseCategories", ""},
		{"EditInlineNew", "CLASS_EditInlineNew"},
		{"Experimental", ""},
		{"GlobalUserConfig", "CLASS_GlobalUserConfig"},
		{"HideCategories", "", true},
		{"HideDropdown", "CLASS_Hidden"},
		{"HideFunctions", "", true},
		{"Interface", "CLASS_Interface"},
		{"MinimalAPI", "CLASS_MinimalAPI"},
		{"NotBlueprintable", ""},
		{"NotBlueprintType", ""},
		{"NotEditInlineNew", ""},
		{"NotPlaceable", "CLASS_NotPlaceable"},
		{"PerObjectConfig", "CLASS_PerObjectConfig"},
		{"Placeable", ""},
		{"PrioritizeCategories", "", true},
		{"ShowCategories", "", true},
		{"ShowFunctions", "", true},
		{"Transient", "CLASS_Transient"},
		{"Within", "", true},
	};

	const SpecifierRules StructRules = {
		{"Atomic", ""},
		{"BlueprintType", ""},
		{"NoExport", ""},
	};

	const SpecifierRules EnumRules = {
		{"BlueprintType", ""},
		{"Flags", ""},
	};

	const SpecifierRules PropertyRules = {
		{"AdvancedDisplay", "CPF_AdvancedDisplay"},
		{"AssetRegistrySearchable", "CPF_AssetRegistrySearchable"},
		{"BlueprintAssignable", "CPF_BlueprintAssignable"},
		{"BlueprintAuthorityOnly", "CPF_BlueprintAuthorityOnly"},
		{"BlueprintCallable", "CPF_BlueprintCallable"},
		{"BlueprintGetter", "CPF_BlueprintVisible | CPF_BlueprintReadOnly", true},
		{"BlueprintReadOnly", "CPF_BlueprintVisible | CPF_BlueprintReadOnly"},
		{"BlueprintReadWrite", "CPF_BlueprintVisible"},
		{"BlueprintSetter", "CPF_BlueprintVisible", true},
		{"Category", "", true},
		{"Config", "CPF_Config"},
		{"CustomSerialization", "CPF_CustomSerialization"},
		{"DuplicateTransient", "CPF_DuplicateTransient"},
		{"EditAnywhere", "CPF_Edit"},
		{"EditDefaultsOnly", "CPF_Edit | CPF_DisableEditOnInstance"},
		{"EditFixedSize", "CPF_EditFixedSize"},
		{"EditInstanceOnly", "CPF_Edit | CPF_DisableEditOnTemplate"},
		{"Export", ""},
		{"FieldNotify", "CPF_FieldNotify"},
		{"Getter", ""},
		{"GlobalConfig", "CPF_Config | CPF_GlobalConfig"},
		{"Instanced", "CPF_InstancedReference"},
		{"Interp", "CPF_Edit | CPF_BlueprintVisible | CPF_Interp"},
		{"NoClear", "CPF_NoClear"},
		{"NonTransactional", ""},
		{"NotReplicated", "CPF_RepSkip"},
		{"Replicated", "CPF_Net"},
		{"ReplicatedUsing", "CPF_Net | CPF_RepNotify", true},
		{"SaveGame", "CPF_SaveGame"},
		{"Setter", ""},
		{"SimpleDisplay", "CPF_SimpleDisplay"},
		{"SkipSerialization", "CPF_Transient"},
		{"TextExportTransient", ""},
		{"Transient", "CPF_Transient"},
		{"VisibleAnywhere", "CPF_Edit | CPF_EditConst"},
		{"VisibleDefaultsOnly", "CPF_Edit | CPF_EditConst | CPF_DisableEditOnInstance"},
		{"VisibleInstanceOnly", "CPF_Edit | CPF_EditConst | CPF_DisableEditOnTemplate"},
	};

	const SpecifierRules FunctionRules = {
		{"BlueprintAuthorityOnly", "FUNC_BlueprintAuthorityOnly"},
		{"BlueprintCallable", "FUNC_BlueprintCallable"},
		{"BlueprintCosmetic", "FUNC_BlueprintCosmetic"},
		{"BlueprintGetter", "FUNC_BlueprintCallable | FUNC_BlueprintPure"},
		{"BlueprintImplementableEvent", "FUNC_Event | FUNC_BlueprintEvent"},
		{"BlueprintInternalUseOnly", ""},
		{"BlueprintNativeEvent", "FUNC_Event | FUNC_BlueprintEvent | FUNC_Native"},
		{"BlueprintPure", "FUNC_BlueprintCallable | FUNC_BlueprintPure"},
		{"BlueprintSetter", "FUNC_BlueprintCallable"},
		{"CallInEditor", ""},
		{"Category", "", true},
		{"CheatBoard", "FUNC_CheatBoard"},
		{"Client", "FUNC_Net | FUNC_NetClient"},
		{"CustomThunk", ""},
		{"Exec", "FUNC_Exec"},
		{"FieldNotify", "FUNC_FieldNotify"},
		{"NetMulticast", "FUNC_Net | FUNC_NetMulticast"},
		{"Reliable", "FUNC_NetReliable"},
		{"SealedEvent", ""},
		{"Server", "FUNC_Net | FUNC_NetServer"},
		{"Unreliable", ""},
		{"WithValidation", "FUNC_NetValidate"},
	};

	const SpecifierRules ParameterRules = {
		{"DisplayName", "", true},
		{"Ref", "CPF_ReferenceParm"},
		{"NotReplicated", "CPF_RepSkip"},
	};

	namespace
	{
		const SpecifierRule* FindRule(const SpecifierRules& rules, std::string_view name)
		{
			for (const SpecifierRule& rule : rules)
			{
				if (rule.Name.size() == name.size() && strncasecmp(rule.Name.data(), name.data(), name.size()) == 0)
				{
					return &rule;
				}
			}
			return nullptr;
		}
	}

	void CheckSpecifiers(const std::vector<Specifier>& specifiers, const SpecifierRules& rules, std::string_view mark,
		const std::string& file, Problems& problems)
	{
		for (const Specifier& specifier : specifiers)
		{
			if (specifier.IsMeta)
			{
				continue;
			}
			const std::string name(specifier.Key);
			const SpecifierRule* const rule = FindRule(rules, name);
			if (!rule)
			{
				std::vector<std::string_view> names;
				for (const SpecifierRule& known : rules)
				{
					names.push_back(known.Name);
				}
				problems.push_back(
					{file, specifier.Line, std::string(mark) + " has no specifier '" + name + "'" + Suggest(name, names)});
			}
			else if (rule->NeedsValue && specifier.Value.empty())
			{
				problems.push_back({file, specifier.Line, "'" + name + "' needs a value; write " + name + " = ..."});
			}
		}
	}

	void AddFlag(std::string& flags, std::string_view flag)
	{
		if (!flag.empty())
		{
			flags += flags.empty() ? "" : " | ";
			flags += flag;
		}
	}

	std::string JoinFlags(std::string flags, const std::vector<Specifier>& specifiers, const SpecifierRules& rules)
	{
		for (const Specifier& specifier : specifiers)
		{
			const SpecifierRule* const rule = specifier.IsMeta ? nullptr : FindRule(rules, specifier.Key);
			AddFlag(flags, rule ? rule->Flags : std::string_view());
		}
		return flags;
	}
}
