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
      // `code` is deprecated, but it is a number. So callers can distinguish an error from a URL, which is a string.
      // eslint-disable-next-line @typescript-eslint/no-deprecated
      subscriber.next(reader.error?.code);
      subscriber.complete();
    };
    reader.readAsDataURL(file);
  });
}
