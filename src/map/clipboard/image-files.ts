/** The images among the files of a transfer, which can be asked for them only while its event is handled. */
export function imageFilesOf(transfer: DataTransfer): File[] {
  return [...transfer.files].filter((file) => file.type.includes('image'));
}

/** Text and bytes must go out as one message. */
export function messageWith(file: File): Promise<ArrayBuffer> {
  return new Blob([`paste mimetype=${file.type}\n`, file]).arrayBuffer();
}
