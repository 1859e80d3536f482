/** Whether this is the account in whose name the backend writes online orders; nobody works under it. */
export function esUsuarioSistema({
  email,
  full_name,
}: {
  readonly email: string | null
  readonly full_name: string | null
}): boolean {
  const correo = email?.trim().toLowerCase()
  return correo
    ? /^sistema\+[^@]*@sistema\./.test(correo)
    : full_name?.trim() === 'Sistema (pedidos en línea)'
}
