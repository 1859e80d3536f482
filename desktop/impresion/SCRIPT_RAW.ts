/**
 * Prints a file's bytes on an installed printer through the spooler's raw data type. The error goes out as bytes,
 * since PowerShell would write it in the console's code page and break it at the console's width.
 */
export const SCRIPT_RAW = `param(
  [Parameter(Mandatory = $true)][string]$Impresora,
  [Parameter(Mandatory = $true)][string]$Archivo
)
$ErrorActionPreference = 'Stop'
try {
  Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;

public static class TavrixRaw {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  private class Documento {
    public string Nombre;
    public string Salida;
    public string Tipo;
  }

  [DllImport("winspool.drv", EntryPoint = "OpenPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
  private static extern bool OpenPrinter(string nombre, out IntPtr impresora, IntPtr opciones);
  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool ClosePrinter(IntPtr impresora);
  [DllImport("winspool.drv", EntryPoint = "StartDocPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
  private static extern int StartDocPrinter(IntPtr impresora, int nivel, [In] Documento documento);
  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool EndDocPrinter(IntPtr impresora);
  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool StartPagePrinter(IntPtr impresora);
  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool EndPagePrinter(IntPtr impresora);
  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool WritePrinter(IntPtr impresora, byte[] datos, int largo, out int escritos);

  public static void Enviar(string nombre, byte[] datos) {
    IntPtr impresora;
    if (!OpenPrinter(nombre, out impresora, IntPtr.Zero)) {
      throw Fallo("No se encontró la impresora '" + nombre + "'");
    }
    try {
      Documento documento = new Documento { Nombre = "Tavrix", Tipo = "RAW" };
      if (StartDocPrinter(impresora, 1, documento) == 0) throw Fallo("La impresora no aceptó el trabajo");
      try {
        StartPagePrinter(impresora);
        int escritos;
        if (!WritePrinter(impresora, datos, datos.Length, out escritos) || escritos != datos.Length) {
          throw Fallo("No se pudo enviar todo a la impresora");
        }
        EndPagePrinter(impresora);
      } finally {
        EndDocPrinter(impresora);
      }
    } finally {
      ClosePrinter(impresora);
    }
  }

  private static Exception Fallo(string mensaje) {
    return new Exception(mensaje + " (error " + Marshal.GetLastWin32Error() + ")");
  }
}
'@
  [TavrixRaw]::Enviar($Impresora, [System.IO.File]::ReadAllBytes($Archivo))
} catch {
  $mensaje = [System.Text.Encoding]::UTF8.GetBytes($_.Exception.GetBaseException().Message)
  [Console]::OpenStandardError().Write($mensaje, 0, $mensaje.Length)
  exit 1
}
`
