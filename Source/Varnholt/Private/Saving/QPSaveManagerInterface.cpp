#include "Saving/QPSaveManagerInterface.h"

#include "Internationalization/Text.h"

void IQPSaveManagerInterface::UploadSave(
	const FSaveHeader&, const FOnSaveManagerTransferCompleted& CompleteDelegate, const FOnSaveManagerTransferProgress&)
{
	CompleteDelegate.ExecuteIfBound(
		false, FText::FromStringTable(TEXT("Messages_UI"), TEXT("Warnings/Save/UploadNotImplemented")));
}

void IQPSaveManagerInterface::DownloadSave(
	const FSaveHeader&, const FOnSaveManagerTransferCompleted& CompleteDelegate, const FOnSaveManagerTransferProgress&)
{
	CompleteDelegate.ExecuteIfBound(
		false, FText::FromStringTable(TEXT("Messages_UI"), TEXT("Warnings/Save/DownloadNotImplemented")));
}

void IQPSaveManagerInterface::BindOnSavesChanged(const FOnSaveManagerRefreshSaves& OnRefreshSaves)
{
	mOnSavesChanged.Add(OnRefreshSaves);
}

void IQPSaveManagerInterface::UnbindOnSavesChanged(const FOnSaveManagerRefreshSaves& OnRefreshSaves)
{
	mOnSavesChanged.Remove(OnRefreshSaves);
}
