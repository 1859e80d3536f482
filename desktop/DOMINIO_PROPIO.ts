/** The platform's own domain. An installer writes in the one that it was built for: no register can be told another. */
export const DOMINIO_PROPIO = process.env.VITE_DOMINIO_RAIZ?.trim().toLowerCase() || 'tavrix.mx'
