/**
 * Raises the first character alone and keeps the rest as written; an empty text stays empty.
 */
export const conMayuscula = (texto: string): string => texto.charAt(0).toUpperCase() + texto.slice(1)
