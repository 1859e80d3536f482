/** Whether a path of the platform's site is the page on which a restaurant signs up. */
export const esRutaDeRegistro = (ruta: string): boolean => /^\/(registro|alta)\/?$/.test(ruta)
