import { Component } from '@angular/core';

/** Amounts, fields, tiles, cart lines and totals, each by itself. */
@Component({ selector: 'app-goods-parts', template: '' })
export class GoodsParts {}
