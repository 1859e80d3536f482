/** Paths that belong to the application on the platform's own host too: there everything else is the platform's site. */
export function esRutaDeApp(ruta: string): boolean {
  return /^\/(pos|restablecer|plataforma)(\/|$)/.test(ruta)
}
