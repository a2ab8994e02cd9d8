import { TaskQueue } from '../task-queue';

/** Stores secrets, such as tokens, in encrypted form on the device. */
export abstract class SecureStore {
  /**
   * Runs the operations in the order in which they were requested. Otherwise, a read could miss a value that is still
   * being encrypted, or an older value could overwrite a newer one.
   */
  private readonly operations = new TaskQueue();

  set(key: string, value: string): Promise<void> {
    return this.operations.add(() => this.setValue(key, value));
  }

  get(key: string): Promise<string | null> {
    return this.operations.add(() => this.getValue(key));
  }

  remove(key: string): Promise<void> {
    return this.operations.add(() => this.removeValue(key));
  }

  clear(): Promise<void> {
    return this.operations.add(() => this.removeAll());
  }

  protected abstract setValue(key: string, value: string): Promise<void>;
  protected abstract getValue(key: string): Promise<string | null>;
  protected abstract removeValue(key: string): Promise<void>;
  protected abstract removeAll(): Promise<void>;
}

/** Uses the system's own store for secrets on phones and tablets: the keychain of iOS, or the keystore of Android. */
export class NativeSecureStore extends SecureStore {
  private loaded?: Promise<typeof import('@aparajita/capacitor-secure-storage')>;

  protected async setValue(key: string, value: string): Promise<void> {
    const { SecureStorage } = await this.load();
    await SecureStorage.setItem(key, value);
  }

  protected async getValue(key: string): Promise<string | null> {
    const { SecureStorage } = await this.load();
    return SecureStorage.getItem(key);
  }

  protected async removeValue(key: string): Promise<void> {
    const { SecureStorage } = await this.load();
    await SecureStorage.removeItem(key);
  }

  protected async removeAll(): Promise<void> {
    const { SecureStorage } = await this.load();
    await SecureStorage.clear();
  }

  private load(): Promise<typeof import('@aparajita/capacitor-secure-storage')> {
    return (this.loaded ??= import('@aparajita/capacitor-secure-storage').then(async (plugin) => {
      // Don't let backups restore these secrets on another device, because the back end would mistake that device for
      // this one.
      await plugin.SecureStorage.setDefaultKeychainAccess(plugin.KeychainAccess.whenUnlockedThisDeviceOnly);
      return plugin;
    }));
  }
}

interface EncryptedValue {
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly text: ArrayBuffer;
}

const databaseName = 'secure-store';
const keyId = 'key';

/**
 * The store for browsers. They have no keychain, so this class encrypts the values itself. Scripts can use the
 * encryption key, but can't read it. All tabs share the key and the values.
 *
 * The encryption only hides the values from people who look at the stored data, for example in the browser's developer
 * tools. It doesn't stop a malicious script in this app, which could decrypt the values as the app itself does. Nor
 * does it help if the whole browser profile is copied, because the profile also contains the key.
 */
export class EncryptedStore extends SecureStore {
  private database?: Promise<IDBDatabase>;
  private key?: Promise<CryptoKey>;

  protected async setValue(key: string, value: string): Promise<void> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const text = await crypto.subtle.encrypt(cipher(key, iv), await this.encryptionKey(), bytes(value));
    await this.write('values', (values) => values.put({ iv, text } satisfies EncryptedValue, key));
  }

  protected async getValue(key: string): Promise<string | null> {
    const value = await this.read<EncryptedValue>('values', key);
    if (!value) return null;
    const text = await crypto.subtle.decrypt(cipher(key, value.iv), await this.encryptionKey(), value.text);
    return new TextDecoder().decode(text);
  }

  protected removeValue(key: string): Promise<void> {
    return this.write('values', (values) => values.delete(key));
  }

  protected removeAll(): Promise<void> {
    return this.write('values', (values) => values.clear());
  }

  private encryptionKey(): Promise<CryptoKey> {
    return (this.key ??= this.loadKey().catch((error: unknown) => {
      this.key = undefined;
      throw error;
    }));
  }

  private async loadKey(): Promise<CryptoKey> {
    const stored = await this.read<CryptoKey>('keys', keyId);
    if (stored) return stored;
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    // Another tab may have stored its own key in the meantime. `add` then fails, and this tab uses the stored key.
    await this.write('keys', (keys) => {
      const added = keys.add(fresh, keyId);
      added.onerror = (event) => {
        if (added.error?.name === 'ConstraintError') event.preventDefault();
      };
    });
    return this.loadKey();
  }

  private async read<T>(storeName: string, key: string): Promise<T | undefined> {
    const transaction = await this.begin(storeName, 'readonly');
    return new Promise((resolve, reject) => {
      const request = transaction.objectStore(storeName).get(key);
      request.onsuccess = () => resolve(request.result as T | undefined);
      request.onerror = () => reject(request.error ?? new Error('The secure store failed to read.'));
    });
  }

  private async write(storeName: string, change: (store: IDBObjectStore) => void): Promise<void> {
    const transaction = await this.begin(storeName, 'readwrite');
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('The secure store failed to write.'));
      change(transaction.objectStore(storeName));
    });
  }

  /**
   * Starts a transaction. If the browser has closed the database in the meantime, for example to free memory while the
   * app was in the background, opens the database again first.
   */
  private async begin(storeName: string, mode: IDBTransactionMode): Promise<IDBTransaction> {
    try {
      return (await this.open()).transaction(storeName, mode);
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'InvalidStateError')) throw error;
      this.database = undefined;
      return (await this.open()).transaction(storeName, mode);
    }
  }

  private open(): Promise<IDBDatabase> {
    return (this.database ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(databaseName, 1);
      request.onupgradeneeded = () => {
        request.result.createObjectStore('keys');
        request.result.createObjectStore('values');
      };
      request.onsuccess = () => {
        const database = request.result;
        database.onversionchange = () => database.close();
        resolve(database);
      };
      request.onerror = () => reject(request.error ?? new Error('The secure store could not be opened.'));
    }).catch((error: unknown) => {
      this.database = undefined;
      throw error;
    }));
  }
}

/**
 * Returns the settings for encrypting or decrypting a value. They include the value's name, so decryption fails if an
 * attacker has copied the encrypted value to another name.
 */
function cipher(name: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: bytes(name) };
}

function bytes(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}
