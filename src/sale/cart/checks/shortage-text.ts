/**
 * Returns the translation key and the values for the message that a product is short. `left` is the number of units
 * that can still be sold, if this is known.
 */
export function shortageText(
  name: string,
  left?: number,
): [key: string, values: Readonly<Record<string, string | number>>] {
  if (left === undefined) return ['not_enough_qty', { product_name: name }];
  return left > 0
    ? ['Only {{left}} of “{{name}}” left in stock. Lower the quantity.', { name, left }]
    : ['Out of stock: “{{name}}”. Remove it to go on.', { name }];
}
