//! Frames on the serial line between the reader's scanner and its computer.

#[derive(Debug, PartialEq)]
pub enum FrameError {
    TooShort,
    Checksum { expected: u8, found: u8 },
}

/// A frame is a length, that many bytes, and the exclusive or of all of them.
pub fn payload(frame: &[u8]) -> Result<&[u8], FrameError> {
    let (&length, rest) = frame.split_first().ok_or(FrameError::TooShort)?;
    if rest.len() < length as usize + 1 {
        return Err(FrameError::TooShort);
    }
    let (body, tail) = rest.split_at(length as usize);
    let expected = body.iter().fold(0, |sum, byte| sum ^ byte);
    match tail[0] {
        found if found == expected => Ok(body),
        found => Err(FrameError::Checksum { expected, found }),
    }
}
