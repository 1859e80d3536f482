import { type Bloque, renderizarContenido } from '@/admin/manuales/renderizarContenido.ts'

/** What an article says, always as plain text: markup in it shows as it was typed. */
export function ContenidoArticulo({ contenido }: { readonly contenido: string }) {
  return (
    <div className="grid gap-1.5 leading-relaxed wrap-break-word">
      {renderizarContenido(contenido).map((bloque, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines have nothing else to be told apart by, and keep no state
        <Linea key={lugar} {...bloque} />
      ))}
    </div>
  )
}

function Linea({ tipo, texto }: Bloque) {
  switch (tipo) {
    case 'titulo':
      return <h2 className="mt-3 text-xl font-semibold first:mt-0 [br+&]:mt-0">{texto}</h2>
    case 'subtitulo':
      return <h3 className="mt-2 text-lg font-semibold first:mt-0 [br+&]:mt-0">{texto}</h3>
    case 'apartado':
      return <h4 className="mt-1 font-semibold first:mt-0 [br+&]:mt-0">{texto}</h4>
    case 'punto':
      return (
        <ul className="ml-6 list-disc marker:text-muted-foreground">
          <li>{texto}</li>
        </ul>
      )
    case 'cita':
      return <blockquote className="border-l-3 pl-4 text-muted-foreground italic">{texto}</blockquote>
    case 'salto':
      return <br />
    case 'parrafo':
      return <p className="whitespace-pre-wrap">{texto}</p>
  }
}
