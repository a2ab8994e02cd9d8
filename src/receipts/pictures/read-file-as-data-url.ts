import { Observable } from 'rxjs';

/** Gives the data URL, or the error's code when the file can't be read; never fails. */
export function readFileAsDataUrl(file: Blob): Observable<string | number | undefined> {
  return new Observable((subscriber) => {
    const reader = new FileReader();
    reader.onload = () => {
      // `readAsDataURL` gives text.
      subscriber.next(reader.result as string);
      subscriber.complete();
    };
    reader.onerror = () => {
      // The code is what tells a failure from a URL.
      // eslint-disable-next-line @typescript-eslint/no-deprecated
      subscriber.next(reader.error?.code);
      subscriber.complete();
    };
    reader.readAsDataURL(file);
  });
}
