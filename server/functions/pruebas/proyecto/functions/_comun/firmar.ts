/**
 * Appends the environment's `FIRMA` to a text, reading it anew at each call.
 */
export const firmar = (texto: string) => `${texto} — ${Deno.env.get('FIRMA')}`
