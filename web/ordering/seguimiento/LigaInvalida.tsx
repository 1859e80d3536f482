/** For whoever opens half a link: what this page would show, and where its link is. */
export function LigaInvalida() {
  return (
    <div className="absolute inset-0 grid place-content-center justify-items-center gap-3 p-8 text-center">
      <h1 className="sitio-h text-2xl">Link de rastreo inválido.</h1>
      <p className="max-w-80 text-pretty text-muted-foreground">
        Aquí se ve por dónde viene tu pedido a domicilio. Abre completo el enlace que te mandó el restaurante.
      </p>
    </div>
  )
}
