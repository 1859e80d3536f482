/*
 * Lets somebody paste CSV text or pick a file whose text then replaces it. The text belongs to the
 * parent: both ways end in onCsv, the parent parses it, and the counts and errors come back as
 * props for the status line. A file that is refused leaves the present text as it was.
 */
import { ChevronDown, FileUp } from 'lucide-react'
import { useState } from 'react'
import { textoDeCsv } from '@/menu/importar/textoDeCsv.ts'
import { SOBRE_EL_PASO } from '@/platform/onboarding/avisarFallo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

/**
 * Serves both the help text and the first line of the placeholder, so the two can't disagree.
 */
const COLUMNAS = 'name,category,price,description'
/**
 * Compared with the file's size before it is read, so a huge file is never loaded into memory;
 * exactly 1,000,000 bytes still pass.
 */
const BYTES_MAXIMOS = 1_000_000
const ERRORES_VISIBLES = 3

interface ImportarCsvProps {
  readonly csv: string
  readonly onCsv: (csv: string) => void
  /** How many dishes the text holds. */
  readonly listos: number
  /** What is wrong with its other lines. */
  readonly errores: readonly string[]
}

/** Takes a whole menu from a spreadsheet: its file, or its text. */
export function ImportarCsv({ csv, onCsv, listos, errores }: ImportarCsvProps) {
  // Text from a draft is in sight, since it will be saved too.
  const [abierta] = useState(csv.trim() !== '')

  async function abrir(archivo: File): Promise<void> {
    const rehusar = (motivo: string) => avisar.error(motivo, { sobre: SOBRE_EL_PASO })
    if (archivo.size > BYTES_MAXIMOS) return rehusar('El archivo es muy grande (máx. 1 MB)')
    // A failed read becomes null and takes the same way out as bytes that textoDeCsv can't turn
    // into text.
    const bytes = await archivo.arrayBuffer().catch(() => null)
    const texto = bytes && textoDeCsv(bytes)
    // Compared with null and not just tested for truth, so an empty text is handed on instead of
    // being reported as unreadable.
    if (texto === null) rehusar('No se pudo leer el archivo. Guárdalo como CSV e intenta de nuevo.')
    else onCsv(texto)
  }

  // Since abierta keeps its first value, React leaves the open attribute alone afterwards, and the
  // panel stays as the user toggled it while the text changes.
  return (
    <details className="group rounded-xl border bg-card" open={abierta}>
      <summary className="flex min-h-12 cursor-pointer list-none items-center justify-between gap-4 rounded-xl px-4 font-medium hover:bg-accent [&::-webkit-details-marker]:hidden">
        Importar desde CSV
        <ChevronDown aria-hidden className="size-4 text-muted-foreground group-open:rotate-180" />
      </summary>
      <div className="grid gap-3 border-t p-4">
        <p className="text-sm text-pretty text-muted-foreground">
          Columnas: <code className="wrap-anywhere text-foreground">{COLUMNAS}</code> (también en español:
          nombre, categoría, precio, descripción). Las categorías que no existan se crean.
        </p>
        <BotonArchivo
          nombre="Archivo CSV"
          accept=".csv,text/csv,text/plain"
          variant="outline"
          className="justify-self-start"
          onElegir={([archivo]) => void abrir(archivo)}
        >
          <FileUp aria-hidden />
          Elegir archivo
        </BotonArchivo>
        <div>
          <AreaTexto
            aria-label="Contenido CSV"
            rows={5}
            maxLength={undefined}
            spellCheck={false}
            placeholder={`${COLUMNAS}\nTaco al pastor,Tacos,25,Con piña`}
            className="field-sizing-fixed font-mono whitespace-pre"
            value={csv}
            onChange={({ target }) => onCsv(target.value)}
          />
          <p role="status" className="text-sm wrap-anywhere not-empty:mt-2">
            {csv.trim() && resumenDe(listos, errores)}
          </p>
        </div>
      </div>
    </details>
  )
}

/**
 * With 1 dish and no errors it gives "1 producto listo para importar"; with 2 dishes and 5 errors,
 * "2 productos listos para importar · 5 con error: " and the first three of them. Zero takes the
 * plural.
 */
function resumenDe(listos: number, errores: readonly string[]): string {
  const s = listos === 1 ? '' : 's'
  const resumen = `${listos} producto${s} listo${s} para importar`
  if (errores.length === 0) return resumen
  return `${resumen} · ${errores.length} con error: ${errores.slice(0, ERRORES_VISIBLES).join('; ')}`
}
