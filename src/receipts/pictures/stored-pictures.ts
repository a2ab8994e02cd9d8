import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { SessionEvents } from '../../core/session/session-events';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { isWebAddress } from '../../core/text/web-address';
import { readFileAsDataUrl } from './read-file-as-data-url';

interface KeptPicture {
  readonly address: string;
  readonly data: string;
}

const LIMIT_MS = 3_000;
/**
 * The maximum number of stored pictures. This is enough for the merchant's logo and for the pictures at the bottom of a
 * few kinds of receipts.
 */
const MOST_PICTURES = 4;
/**
 * The maximum size of a stored picture, in characters. A larger picture isn't stored, because the local storage also
 * needs space for the cart.
 */
const LARGEST_PICTURE = 400_000;

/** Stores the merchant's pictures on the device, so that receipts include them even without a network. */
@Service()
export class StoredPictures {
  private readonly storage = inject(StorageService);
  private readonly fetched = new Map<string, Promise<string>>();

  constructor() {
    // The stored pictures are deleted at sign-out, so delete the copies in memory, too.
    inject(SessionEvents).signedOut.subscribe(() => this.fetched.clear());
  }

  /**
   * Returns a data URL that contains the picture. If the picture can't be loaded and isn't stored on the device,
   * returns `address` unchanged. If `address` isn't a URL, returns `undefined`.
   */
  async urlOf(address: string | undefined): Promise<string | undefined> {
    if (address?.startsWith('data:image/')) return address;
    return isWebAddress(address) ? this.fetchOnce(address) : undefined;
  }

  private fetchOnce(address: string): Promise<string> {
    const known = this.fetched.get(address);
    if (known) return known;
    const picture = this.fetch(address).catch((error: unknown) => {
      this.fetched.delete(address);
      console.warn(`Error while fetching image ${address}`, error);
      return this.kept().find((kept) => kept.address === address)?.data ?? address;
    });
    this.fetched.set(address, picture);
    return picture;
  }

  private async fetch(address: string): Promise<string> {
    const answer = await fetch(address, { signal: AbortSignal.timeout(LIMIT_MS) });
    const file = await answer.blob();
    if (!answer.ok || !file.type.startsWith('image/'))
      throw new Error(`The answer is not a picture: status ${answer.status}, type "${file.type}".`);
    const data = await firstValueFrom(readFileAsDataUrl(file));
    if (typeof data !== 'string') throw new Error('The picture could not be read.');
    if (data.length <= LARGEST_PICTURE) this.keep({ address, data });
    return data;
  }

  private keep(picture: KeptPicture): void {
    const others = this.kept().filter(({ address }) => address !== picture.address);
    const pictures = [picture, ...others].slice(0, MOST_PICTURES);
    this.storage.setItem(LocalKey.receiptPictures, JSON.stringify(pictures));
  }

  private kept(): readonly KeptPicture[] {
    return parseJson<KeptPicture[]>(this.storage.getItem(LocalKey.receiptPictures)) ?? [];
  }
}
