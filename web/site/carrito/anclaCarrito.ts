/** Behind a page's address it asks for the cart. */
export const ANCLA_CARRITO = '#carrito'
