import { Capacitor } from '@capacitor/core';

export abstract class FileSharing {
  /**
   * Lets the user send the file with another app. Resolves when that app has the file, or when the user has cancelled.
   */
  abstract share(file: File, about: { readonly message: string; readonly subject: string }): Promise<void>;
}

/**
 * Downloads the file, so that users can send it themselves. Used in desktop browsers, because not all of them can pass
 * a file to another app.
 */
export class BrowserFileSharing extends FileSharing {
  share(file: File): Promise<void> {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    // The browser reads the file some time after the click, so keep the file's URL valid for a while.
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
    // Store the file in the cache folder, because other apps can read this app's files only from there.
    const place = { path: file.name, directory: Directory.Cache };
    const { uri } = await Filesystem.writeFile({ ...place, data: await base64Of(file) });
    // On an iPhone, `text` would be sent as a second message, so leave it empty.
    const text = Capacitor.getPlatform() === 'ios' ? '' : about.message;
    try {
      await Share.share({ title: about.subject, text, files: [uri] });
    } catch (error) {
      if (!(error instanceof Error && /cancel/i.test(error.message))) throw error;
    } finally {
      await Filesystem.deleteFile(place);
    }
  }
}

function base64Of(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    // The result is a data URL, such as "data:application/pdf;base64,JVBERi0…". Return only the part after the comma.
    reader.onload = () => resolve((reader.result as string).replace(/^.*?,/, ''));
    reader.onerror = () => reject(reader.error ?? new Error('The file to be shared could not be read.'));
    reader.readAsDataURL(file);
  });
}
