import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { UsageEvents } from '../core/session/usage-events';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { TextDirection } from '../core/text/text-direction';

/** The first page on a new device, where the user chooses a language. */
@Component({
  selector: 'app-select-language',
  templateUrl: './select-language-page.html',
  styleUrl: './sign-in.css',
  imports: [IonButton, IonContent, TranslatePipe],
})
export class SelectLanguagePage {
  private readonly translate = inject(TranslateService);
  private readonly storage = inject(StorageService);
  private readonly textDirection = inject(TextDirection);
  private readonly navigation = inject(NavController);

  constructor() {
    inject(UsageEvents).showScreen('SelectLanguage');
  }

  async setLang(language: 'en' | 'ar'): Promise<void> {
    this.translate.use(language);
    this.storage.setItem(LocalKey.language, language);
    this.textDirection.current.next(language === 'ar' ? 'rtl' : 'ltr');
    // Replace this page in the browser's history. Otherwise, a user who goes back after the sign-in would have to
    // choose the language again.
    await this.navigation.navigateForward('/auth/login', {
      queryParams: { language: 'selectLanguage' },
      replaceUrl: true,
    });
  }
}
