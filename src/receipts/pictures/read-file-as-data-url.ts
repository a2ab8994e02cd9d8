import { Observable } from 'rxjs';

/**
 * Emits the file as a data URL. If the file can't be read, the error's code is emitted instead, and the observable
 * doesn't fail.
 */
export function readFileAsDataUrl(file: Blob): Observable<string | number | undefined> {
  return new Observable((subscriber) => {
    const reader = new FileReader();
    reader.onload = () => {
      // After `readAsDataURL`, the result is always a string.
      subscriber.next(reader.result as string);
      subscriber.complete();
    };
    reader.onerror = () => {
      // Callers can tell the number of an error from a URL, so emit the code although it is deprecated.
      // eslint-disable-next-line @typescript-eslint/no-deprecated
      subscriber.next(reader.error?.code);
      subscriber.complete();
    };
    reader.readAsDataURL(file);
  });
}
