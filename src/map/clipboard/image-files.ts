/** The images among the files of a transfer, which can be asked for them only while its event is handled. */
export function imageFilesOf(transfer: DataTransfer): File[] {
  return [...transfer.files].filter((file) => file.type.includes('image'));
}

/** Hands them to the core one after the other, so that they arrive in their order. */
export async function sendImages(files: File[]): Promise<void> {
  for (const file of files) {
    try {
      const head = `paste mimetype=${file.type}\n`;
      // Text and bytes must go out as one message.
      const message = await new Blob([head, file]).arrayBuffer();
      app.socket?.turns.goAhead(() => app.socket?.sendMessage(message));
    } catch (error) {
      app.console.warn(`The pasted file ${file.name} cannot be read:`, error);
    }
  }
}
