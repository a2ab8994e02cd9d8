/*
 * Checks that native file sharing removes its cached copy when the share step rejects.
 */
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Share } from '@capacitor/share';
import { expect, it } from 'vitest';
import { NativeFileSharing } from './file-sharing';

it('deletes the temporary copy of a shared file even if sharing fails', async () => {
  // The rejection expected below depends on sharing being unavailable where the test runs, so
  // confirm that first.
  expect(await Share.canShare()).toEqual({ value: false });
  const sharing = new NativeFileSharing().share(new File(['%PDF'], '1.pdf'), { message: '', subject: '' });
  await expect(sharing).rejects.toThrow('Share API not available');
  const { files } = await Filesystem.readdir({ path: '', directory: Directory.Cache });
  expect(files).toEqual([]);
});
