/** What a project's functions find in the runtime, here as on the hosted service. */
declare namespace Deno {
  type Manejador = (peticion: Request) => Response | Promise<Response>
  function serve(manejador: Manejador): void
  function serve(opciones: object, manejador: Manejador): void
  const env: { get(nombre: string): string | undefined }
}

/**
 * Has the function of that module, which is named like its file, read bytes from outside in a process of its own. Only
 * this server offers it: the hosted service holds each function to limits of its own.
 */
declare var hacerAparte:
  | ((trabajo: { modulo: string; datos: Uint8Array; casa: string }) => Promise<unknown>)
  | undefined

declare module 'jsr:@supabase/supabase-js@2' {
  export * from '@supabase/supabase-js'
}
declare module 'npm:@supabase/supabase-js@2' {
  export * from '@supabase/supabase-js'
}
declare module 'npm:fast-png@8' {
  export * from 'fast-png'
}
declare module 'npm:unpdf@3' {
  export * from 'unpdf'
}
