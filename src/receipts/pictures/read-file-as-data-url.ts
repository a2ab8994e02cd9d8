import { Observable } from 'rxjs';

/** Emits the file as a data URL. If the file can't be read, emits the error's code instead of failing. */
export function readFileAsDataUrl(file: Blob): Observable<string | number | undefined> {
  return new Observable((subscriber) => {
    const reader = new FileReader();
    reader.onload = () => {
      // After `readAsDataURL`, the result is always a string.
      subscriber.next(reader.result as string);
      subscriber.complete();
    };
    reader.onerror = () => {
      // Emit the error's code, so that callers can tell an error (a number) from a URL (a string). `code` is
      // deprecated, but no other field of the error is a number.
      // eslint-disable-next-line @typescript-eslint/no-deprecated
      subscriber.next(reader.error?.code);
      subscriber.complete();
    };
    reader.readAsDataURL(file);
  });
}
