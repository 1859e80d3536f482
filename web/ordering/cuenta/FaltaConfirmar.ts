/** The password was right, and the account opens once the link in its mail has been followed. */
export class FaltaConfirmar extends Error {
  readonly correo: string

  constructor(correo: string) {
    super('Falta confirmar tu correo: abre el enlace que te mandamos.')
    this.correo = correo
  }
}
