import { Capacitor } from '@capacitor/core';

/** Hands a file to another app, such as a messenger. */
export abstract class FileSharing {
  /** Settles once it was handed over, or the user thought better of it. */
  abstract share(file: File, about: { readonly message: string; readonly subject: string }): Promise<void>;
}

/** Browsers save it, for the user to send. */
export class BrowserFileSharing extends FileSharing {
  share(file: File): Promise<void> {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    // The browser reads it after the click.
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return Promise.resolve();
  }
}

export class NativeFileSharing extends FileSharing {
  async share(file: File, about: { readonly message: string; readonly subject: string }): Promise<void> {
    const [{ Filesystem, Directory }, { Share }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('@capacitor/share'),
    ]);
    // Other apps may read this folder only.
    const place = { path: file.name, directory: Directory.Cache };
    const { uri } = await Filesystem.writeFile({ ...place, data: await base64Of(file) });
    // An iPhone sends a text beside the file as a message of its own.
    const text = Capacitor.getPlatform() === 'ios' ? '' : about.message;
    try {
      await Share.share({ title: about.subject, text, files: [uri] });
    } catch (error) {
      if (!(error instanceof Error && /cancel/i.test(error.message))) throw error;
    }
    await Filesystem.deleteFile(place);
  }
}

function base64Of(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    // Read as an address, the result is a text.
    reader.onload = () => resolve((reader.result as string).replace(/^.*?,/, ''));
    reader.onerror = () => reject(reader.error ?? new Error('The file can’t be read.'));
    reader.readAsDataURL(file);
  });
}
