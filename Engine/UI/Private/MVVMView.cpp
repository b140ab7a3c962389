#include "View/MVVMView.h"

bool UMVVMView::SetViewModel(FName ViewModelName, TScriptInterface<INotifyFieldValueChanged> ViewModel)
{
	if (ViewModelName.IsNone())
	{
		return false;
	}
	ViewModels.Add(ViewModelName, ViewModel);
	return true;
}

TScriptInterface<INotifyFieldValueChanged> UMVVMView::GetViewModel(FName ViewModelName) const
{
	return ViewModels.FindRef(ViewModelName);
}
