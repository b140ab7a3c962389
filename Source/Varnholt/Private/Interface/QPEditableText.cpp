#include "Interface/QPEditableText.h"

#include "Widgets/Input/SEditableTextBox.h"

void UQPEditableText::SetKeyboardFocusAndSelectAllText()
{
	if (MyEditableText)
	{
		SetKeyboardFocus();
		MyEditableText->SelectAllText();
	}
}
