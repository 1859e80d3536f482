/** Reasons of discounts that are promotions, such as "2 x 1 martes". Any other discount was given by hand. */
export const patronPromocion = /\d\s*[×x]\s*\d|cupón|cupon|promoción|promocion|club|lealtad|bienvenida/i
