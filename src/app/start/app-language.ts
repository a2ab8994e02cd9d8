import { DOCUMENT } from '@angular/common';
import { effect, inject, Service, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { type Direction, TextDirection } from '../../core/text/text-direction';

/** Shows the app's texts in the user's language, and sets the writing direction of the page. */
@Service()
export class AppLanguage {
  private readonly translate = inject(TranslateService);
  private readonly storage = inject(StorageService);
  private readonly chosen = inject(TextDirection).current;

  readonly direction = signal<Direction>(this.storage.getItem(LocalKey.language) === 'ar' ? 'rtl' : 'ltr');

  constructor() {
    const page = inject(DOCUMENT).documentElement;
    effect(() => {
      page.dir = this.direction();
      page.lang = this.direction() === 'rtl' ? 'ar' : 'en';
    });
  }

  /** Changes the texts and the writing direction whenever the user chooses another language. */
  start(): void {
    this.chosen.subscribe((direction) => {
      const language = this.storage.getItem(LocalKey.language);
      if (language) this.translate.use(language);
      this.direction.set(language ? (language === 'ar' ? 'rtl' : 'ltr') : direction);
    });
    this.chosen.next(this.direction());
  }
}
