import { Component } from '@angular/core';

/** Dialogs, sheets, page frames, chips, tabs and states, each by itself. */
@Component({ selector: 'app-frame-parts', template: '' })
export class FrameParts {}
