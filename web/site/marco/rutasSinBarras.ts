/** The pages on which a phone shows nothing but the form. */
export const RUTAS_SIN_BARRAS: readonly string[] = ['/checkout', '/entrar', '/registro']
